"use strict";
// Questions to the server, and the token that it wants to see. The token stays in this tab.

class Refused extends Error {}

async function request(path, options) {
  let answer, text;
  try {
    answer = await fetch("/api/" + path, {...options, headers: {"X-Console-Token": sessionStorage.token ?? ""}});
    text = await answer.text();
  } catch {
    setHealth(false);
    throw new Refused(options
      ? T("Yanıt gelmedi, ama emir yerine getirilmiş olabilir: yinelemeden önce Kayıtlar sayfasına bak.",
          "No answer came, but the order may have been carried out: look under Records before you repeat it.")
      : T("Sunucuya ulaşılamıyor.", "The server cannot be reached."));
  }
  setHealth(true);
  const reply = text.startsWith("{") ? JSON.parse(text) : {};
  if (answer.ok) return reply;
  const reason = T(reply.error, reply.errorEn) ?? answer.statusText;
  if (answer.status === 401 || answer.status === 429) askForToken(reason);
  throw new Refused(reason);
}

const ask = (path, parameters = {}) => request(path + "?" + new URLSearchParams(parameters));

// Carries out an order, and tells the operator how it went.
async function order(op, parameters = {}) {
  try {
    const reply = await request("action", {method: "POST", body: new URLSearchParams({op, ...parameters})});
    tell(T(reply.message, reply.messageEn), reply.ok);
    return reply.ok;
  } catch (error) {
    tell(error.message, false);
    return false;
  }
}

function askForToken(reason = "") {
  delete sessionStorage.token;
  const dialog = byId("sign-in");
  if (dialog.open) return;
  const field = make("input", {type: "password", autocomplete: "off", required: true, placeholder: T("Konsol jetonu", "Console token")});
  const submit = async (event) => {
    event.preventDefault();
    sessionStorage.token = field.value.trim();
    dialog.close();
    start();
  };
  fill(dialog, make("form", {onsubmit: submit},
    make("h2", {}, T("Köprüye hoş geldin", "Welcome to the bridge")),
    make("p", {}, T("Jeton, sunucunun veri klasöründeki admin_console_token.txt dosyasında durur.",
                    "The token is in the file admin_console_token.txt in the server's data folder.")),
    field, reason && make("p.bad", {}, reason), make("button.gold", {}, T("Köprüye çık", "Come aboard"))));
  dialog.oncancel = (event) => event.preventDefault();
  dialog.showModal();
}

// Asks again and again while somebody looks: watch(2, async () => …). Ends when it is told to.
function watch(seconds, look) {
  let timer, isOver = false;
  const again = async () => {
    if (!document.hidden && sessionStorage.token) await look().catch((error) => console.warn(error.message));
    if (!isOver) timer = setTimeout(again, seconds * 1000);
  };
  again();
  return () => { isOver = true; clearTimeout(timer); };
}

// The server reads its records for one at a time. Whoever is asked again before he has ended begins once more then.
function oneAfterAnother(act) {
  let isBusy = false, isAskedAgain = false;
  return async () => {
    isAskedAgain = true;
    if (isBusy) return;
    isBusy = true;
    try {
      while (isAskedAgain) {
        isAskedAgain = false;
        await act();
      }
    } finally { isBusy = false; }
  };
}

// For a view that shows why nothing came.
const asReply = ({message}) => ({message, messageEn: message});
