// The pages that players see: making an account, and what to do without its password.
#pragma once

#include <string_view>

// What every page begins with; its own style comes next.
inline constexpr std::string_view kPageHead = R"html(<!doctype html>
<html lang="tr">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Corvane</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; color: #dfe9ef;
         font: 16px/1.5 system-ui, sans-serif; background: linear-gradient(#0c2a3d, #04101a); }
)html";

inline constexpr std::string_view kRegisterPage = R"html(
  form { width: 19rem; padding: 2rem; border: 1px solid #b98d3e; border-radius: 6px; background: #0b1c29; }
  h1 { margin: 0 0 1rem; color: #f2d98a; font: 600 1.8rem Georgia, serif; letter-spacing: .2em; text-align: center; }
  label { display: block; margin: .8rem 0; }
  input { box-sizing: border-box; width: 100%; padding: .5rem; color: inherit; font: inherit;
          background: #04101a; border: 1px solid #35566b; border-radius: 4px; }
  button { width: 100%; margin-top: .6rem; padding: .6rem; font: inherit; font-weight: 600; color: #fff;
           background: #2c7a4b; border: 0; border-radius: 4px; cursor: pointer; }
  p { min-height: 3em; margin: 1rem 0 0; text-align: center; }
</style>
<form>
  <h1>CORVANE</h1>
  <label>Kullanıcı adı · User name <input name="username" autocomplete="username" required></label>
  <label>E-posta · E-mail <input name="email" type="email" autocomplete="email" required></label>
  <label>Şifre · Password
    <input name="password" type="password" autocomplete="new-password" minlength="8" required></label>
  <button>Kayıt ol · Register</button>
  <p role="status"></p>
</form>
<script>
  const form = document.querySelector("form"), status = document.querySelector("p");
  form.addEventListener("submit", async event => {
    event.preventDefault();
    const answer = await fetch("/api/register", {
      method: "POST", headers: {"Content-Type": "application/json"},
      body: JSON.stringify(Object.fromEntries(new FormData(form)))
    }).then(each => each.json()).catch(() => ({error: "Siteye ulaşılamadı. · The website cannot be reached."}));
    status.textContent = answer.error || "Hesabın hazır, oyundan giriş yapabilirsin. · Your account is ready; sign in in the game.";
    if (!answer.error) form.reset();
  });
</script>
</html>
)html";

// There is no mail by which it could send a new one.
inline constexpr std::string_view kForgotPasswordPage = R"html(
  main { text-align: center; }
  a { color: #f2d98a; }
</style>
<main>
  <p>Bu site şifreleri yenileyemez. <a href="/register">Yeni bir hesap aç.</a></p>
  <p>This website cannot renew passwords. <a href="/register">Create a new account.</a></p>
</main>
</html>
)html";
