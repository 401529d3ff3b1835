"use strict";
// One field for every captain, at sea or ashore: by a part of the name, or by the number of the account.

// As the server compares names: i, İ, I and ı are one letter.
const plain = (name) => name.replace(/[İIı]/g, "i").toLowerCase();

function prepareSearch() {
  const field = byId("wanted"), found = make("ul", {hidden: true});
  field.placeholder = T("Kaptan ara: ad ya da hesap numarası  ( / )", "Find a captain: name or account  ( / )");
  byId("search").append(found);
  let turn = 0, listed;  // the word for which the list was made

  const open = (account) => { found.hidden = true; field.blur(); openCaptain(account); };
  const word = () => field.value.trim();
  const find = async () => {
    const mine = ++turn, typed = word(), q = typed.replace(/^#/, "");  // as the page itself writes accounts
    if (!q) return void (found.hidden = true);
    let {results} = await ask("search", {q, limit: 200}).catch((error) => tell(error.message, false) ?? {results: []});
    if (mine !== turn) return;  // typed on meanwhile
    if (q !== typed) results = results.filter(({acc}) => acc == q);  // no name has a #
    // A captain may call himself by another one's number, or Ali where another is called Alı.
    const fits = ({acc, name}) => acc == q ? 3 : (name === q) + (plain(name) === plain(q));
    results.sort((a, b) => fits(b) - fits(a) || b.online - a.online);
    fill(found, results.slice(0, 12).map(({acc, name, online}) =>
      make("li", {onmousedown: () => open(acc)}, make(online ? "i.online" : "i"), make("b", {}, name || "—"), make("small", {}, "#" + acc))),
      results.length > 12 && make("li.more", {}, T(`ve ${results.length - 12} kişi daha: adı uzat`, `and ${results.length - 12} more: type on`)),
      results.length === 0 && make("li.more", {}, T("Böyle bir kaptan yok.", "No such captain.")));
    found.hidden = false;
    listed = typed;
    return true;
  };

  let waiting;
  field.oninput = () => { clearTimeout(waiting); waiting = setTimeout(find, 150); };
  // Who presses Enter right behind the last letter still has the list of another word.
  const openFirst = async () => {
    clearTimeout(waiting);
    if ((!found.hidden && listed === word()) || await find()) found.querySelector("li:not(.more)")?.onmousedown();
  };
  field.onfocus = () => field.value && find();
  // Whoever has turned to something else no longer waits for an answer.
  field.onblur = () => { clearTimeout(waiting); ++turn; found.hidden = true; };
  field.onkeydown = (event) => {
    if (event.key === "Escape") field.blur();
    if (event.key === "Enter") openFirst();
  };
  document.addEventListener("keydown", (event) => {
    if (event.key === "/" && !event.target.matches("input, textarea, select")) {
      event.preventDefault();
      field.focus();
      field.select();
    }
  });
}
