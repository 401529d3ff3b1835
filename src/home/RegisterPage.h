// The pages that players see: making an account, and what to do without its password.
#pragma once

#include <string_view>

// What every page begins with; its own style comes next.
inline constexpr std::string_view kPageHead = R"html(<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Corvane</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; color: #dfe9ef;
         font: 16px/1.5 system-ui, sans-serif; background: linear-gradient(#0c2a3d, #04101a); }
)html";

// What every page ends with: its texts in the language that the address ends with ("#de"), else in that of
// the reader's browser. An element names its text with data-text.
inline constexpr std::string_view kPageTexts = R"html(
<script>
  const languages = ["en", "tr", "de", "fr", "es", "it", "pt", "ro"], texts = {
    username: ["User name", "Kullanıcı adı", "Benutzername", "Nom d'utilisateur", "Nombre de usuario",
      "Nome utente", "Nome de usuário", "Nume de utilizator"],
    email: ["E-mail", "E-posta", "E-Mail", "E-mail", "Correo electrónico", "E-mail", "E-mail", "E-mail"],
    password: ["Password", "Şifre", "Passwort", "Mot de passe", "Contraseña", "Password", "Senha", "Parolă"],
    register: ["Create account", "Hesap aç", "Konto anlegen", "Créer un compte", "Crear cuenta",
      "Crea un account", "Criar conta", "Creează un cont"],
    done: ["Your account is ready. Go back to the game and log in.",
      "Hesabın hazır. Oyuna dön ve giriş yap.",
      "Dein Konto ist bereit. Melde dich jetzt im Spiel an.",
      "Ton compte est prêt. Retourne au jeu et connecte-toi.",
      "Tu cuenta está lista. Vuelve al juego e inicia sesión.",
      "Il tuo account è pronto. Torna al gioco e accedi.",
      "Sua conta está pronta. Volte ao jogo e entre.",
      "Contul tău e gata. Întoarce-te în joc și conectează-te."],
    unreachable: ["The website cannot be reached.", "Siteye ulaşılamadı.", "Die Website ist nicht erreichbar.",
      "Le site est injoignable.", "No se puede acceder al sitio web.", "Il sito non è raggiungibile.",
      "Não foi possível acessar o site.", "Site-ul nu poate fi accesat."],
    USERNAME_INVALID: ["User name: 3 to 16 letters, digits, spaces, - or _.",
      "Kullanıcı adı: 3-16 harf, rakam, boşluk, - veya _.",
      "Benutzername: 3 bis 16 Buchstaben, Ziffern, Leerzeichen, - oder _.",
      "Nom d'utilisateur : 3 à 16 lettres, chiffres, espaces, - ou _.",
      "Nombre de usuario: de 3 a 16 letras, cifras, espacios, - o _.",
      "Nome utente: da 3 a 16 lettere, cifre, spazi, - o _.",
      "Nome de usuário: de 3 a 16 letras, números, espaços, - ou _.",
      "Nume de utilizator: între 3 și 16 litere, cifre, spații, - sau _."],
    USERNAME_TAKEN: ["This user name is taken.", "Bu kullanıcı adı alınmış.",
      "Dieser Benutzername ist vergeben.", "Ce nom d'utilisateur est déjà pris.",
      "Ese nombre de usuario ya está en uso.", "Questo nome utente è già in uso.",
      "Este nome de usuário já está em uso.", "Acest nume de utilizator e luat."],
    EMAIL_INVALID: ["This is no e-mail address.", "E-posta adresi geçersiz.", "Das ist keine E-Mail-Adresse.",
      "Cette adresse e-mail n'est pas valable.", "Ese correo electrónico no es válido.",
      "Questo indirizzo e-mail non è valido.", "Este e-mail não é válido.", "Adresa de e-mail nu e validă."],
    EMAIL_TAKEN: ["This e-mail address has an account already.", "Bu e-posta adresiyle bir hesap var.",
      "Zu dieser E-Mail-Adresse gibt es schon ein Konto.", "Cette adresse e-mail a déjà un compte.",
      "Ese correo electrónico ya tiene una cuenta.", "Questo indirizzo e-mail ha già un account.",
      "Este e-mail já tem uma conta.", "Adresa de e-mail are deja un cont."],
    PASSWORD_SHORT: ["A password needs at least 8 characters.", "Şifre en az 8 karakter olmalı.",
      "Ein Passwort braucht mindestens 8 Zeichen.", "Il faut au moins 8 caractères au mot de passe.",
      "La contraseña necesita al menos 8 caracteres.", "La password deve avere almeno 8 caratteri.",
      "A senha precisa de pelo menos 8 caracteres.", "Parola are nevoie de cel puțin 8 caractere."],
    TOO_MANY_ACCOUNTS: ["Too many accounts were made from here. Try again in an hour.",
      "Buradan çok fazla hesap açıldı. Bir saat sonra tekrar dene.",
      "Von hier kamen zu viele neue Konten. Versuche es in einer Stunde noch einmal.",
      "Trop de comptes ont été créés d'ici. Réessaie dans une heure.",
      "Se han creado demasiadas cuentas desde aquí. Inténtalo de nuevo en una hora.",
      "Da qui sono stati creati troppi account. Riprova tra un'ora.",
      "Muitas contas foram criadas daqui. Tente de novo em uma hora.",
      "De aici s-au creat prea multe conturi. Încearcă din nou peste o oră."],
    update: ["Does the game want an update? Game and server must be the same version: end the older " +
        "one, get the newest (by git pull, or where you got the game), and start again.",
      "Oyun güncelleme mi istiyor? Oyun ve sunucu aynı sürüm olmalı: eski olanı kapat, en yenisini " +
        "al (git pull ile ya da oyunu aldığın yerden) ve yeniden başlat.",
      "Das Spiel will ein Update? Spiel und Server müssen dieselbe Version sein: Beende die ältere, " +
        "hol die neueste (mit git pull oder dort, woher du das Spiel hast) und starte sie.",
      "Le jeu demande une mise à jour ? Le jeu et le serveur doivent avoir la même version : ferme " +
        "la plus ancienne, prends la dernière (par git pull ou là où tu as eu le jeu) et lance-la.",
      "¿El juego pide una actualización? El juego y el servidor deben tener la misma versión: " +
        "cierra la más antigua, consigue la última (con git pull o donde conseguiste el juego) y ábrela.",
      "Il gioco chiede un aggiornamento? Gioco e server devono avere la stessa versione: chiudi la " +
        "più vecchia, prendi l'ultima (con git pull o dove hai preso il gioco) e avviala.",
      "O jogo pede uma atualização? O jogo e o servidor precisam ter a mesma versão: feche a mais " +
        "antiga, pegue a mais nova (com git pull ou onde você pegou o jogo) e abra.",
      "Jocul cere o actualizare? Jocul și serverul trebuie să aibă aceeași versiune: închide-o pe " +
        "cea veche, ia-o pe cea mai nouă (cu git pull sau de unde ai luat jocul) și pornește-o."],
    noNewPassword: ["This website cannot renew passwords.", "Bu site şifreleri yenileyemez.",
      "Diese Website kann keine Passwörter erneuern.", "Ce site ne peut pas renouveler les mots de passe.",
      "Este sitio web no puede renovar contraseñas.", "Questo sito non può rinnovare le password.",
      "Este site não pode renovar senhas.", "Acest site nu poate reînnoi parole."],
    askOperator: ["Whoever runs the server can. Create a second account with the password that you want, " +
        "and write them its name from the e-mail address of your first.",
      "Sunucuyu işleten yenileyebilir: istediğin şifreyle ikinci bir hesap aç ve adını ona ilk " +
        "hesabının e-posta adresinden yaz.",
      "Wer den Server betreibt, kann es: Leg ein zweites Konto mit dem gewünschten Passwort an, und " +
        "schreib ihm dessen Namen von der E-Mail-Adresse deines ersten.",
      "La personne qui gère le serveur le peut : crée un second compte avec le mot de passe que tu " +
        "veux, et écris-lui son nom depuis l'adresse e-mail du premier.",
      "Quien administra el servidor sí puede: crea una segunda cuenta con la contraseña que quieras " +
        "y escríbele su nombre desde el correo electrónico de la primera.",
      "Chi gestisce il server può farlo: crea un secondo account con la password che vuoi e " +
        "scrivigli il suo nome dall'indirizzo e-mail del primo.",
      "Quem administra o servidor pode: crie uma segunda conta com a senha que você quer e escreva " +
        "o nome dela para essa pessoa pelo e-mail da primeira.",
      "Cine administrează serverul poate: creează un al doilea cont cu parola dorită și scrie-i " +
        "numele lui de pe adresa de e-mail a primului."],
  };
  const wanted = [location.hash.slice(1), ...navigator.languages].map(each => each.slice(0, 2));
  const language = wanted.find(each => languages.includes(each)) ?? "en";
  const text = key => texts[key]?.[languages.indexOf(language)];
  document.documentElement.lang = language;
  for (const each of document.querySelectorAll("a")) each.hash = location.hash;
  for (const each of document.querySelectorAll("[data-text]")) each.textContent = text(each.dataset.text);
</script>
)html";

inline constexpr std::string_view kRegisterPage = R"html(
  form { box-sizing: border-box; width: min(23rem, 100%); padding: 2rem; border: 1px solid #b98d3e;
         border-radius: 6px; background: #0b1c29; }
  h1 { margin: 0 0 1rem; color: #f2d98a; font: 600 1.8rem Georgia, serif; letter-spacing: .2em; text-align: center; }
  label { display: block; margin: .8rem 0; }
  input { box-sizing: border-box; width: 100%; padding: .5rem; color: inherit; font: inherit;
          background: #04101a; border: 1px solid #35566b; border-radius: 4px; }
  input:focus { outline: 1px solid #b98d3e; border-color: #b98d3e; }
  button { width: 100%; margin-top: .6rem; padding: .6rem; font: inherit; font-weight: 600; color: #fff;
           background: #2c7a4b; border: 0; border-radius: 4px; cursor: pointer; }
  button:hover { background: #358e59; }
  button:disabled { opacity: .5; }
  p { min-height: 3em; margin: 1rem 0 0; text-align: center; }
  small { display: block; text-align: center; }
  .failed { color: #ff8a7a; }
  .done { color: #8be28b; }
</style>
<form method="post">
  <h1>CORVANE</h1>
  <small data-text="update"></small>
  <label><span data-text="username">User name</span>
    <input name="username" autocomplete="username" minlength="3" maxlength="16" required autofocus></label>
  <label><span data-text="email">E-mail</span>
    <input name="email" type="email" autocomplete="email" required></label>
  <label><span data-text="password">Password</span>
    <input name="password" type="password" autocomplete="new-password" minlength="8" required></label>
  <button data-text="register" disabled>Create account</button>
  <p role="status">This page needs JavaScript.</p>
</form>
<script>
  // The game opens "/" for an update, and this page for an account.
  if (location.pathname === "/register") document.querySelector("small").remove();
  const form = document.querySelector("form"), button = document.querySelector("button");
  const status = document.querySelector("p");
  // Before, the browser itself would send the form, and nobody here reads that.
  document.addEventListener("DOMContentLoaded", () => { button.disabled = false; status.textContent = ""; });
  form.addEventListener("input", () => status.textContent = "");
  form.addEventListener("submit", async event => {
    event.preventDefault();
    button.disabled = true;
    const answer = await fetch("/api/register", {
      method: "POST", headers: {"Content-Type": "application/json"},
      body: JSON.stringify(Object.fromEntries(new FormData(form)))
    }).then(each => each.json()).catch(() => ({error: text("unreachable")}));
    button.disabled = false;
    status.textContent = answer.error ? text(answer.code) ?? answer.error : text("done");
    status.className = answer.error ? "failed" : "done";
    if (!answer.error) form.reset();
  });
</script>
)html";

// There is no mail by which it could send a new one.
inline constexpr std::string_view kForgotPasswordPage = R"html(
  main { max-width: 30rem; padding: 1rem; text-align: center; }
  a { color: #f2d98a; }
</style>
<main>
  <p data-text="noNewPassword">This website cannot renew passwords.</p>
  <p data-text="askOperator">Whoever runs the server can. Create a second account with the password that you want,
    and write them its name from the e-mail address of your first.</p>
  <p><a href="/register" data-text="register">Create account</a></p>
</main>
)html";
