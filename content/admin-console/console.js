"use strict";
// The frame of the page: its tabs, its language, and how the server does.

const kViews = {
  now: [T("Şimdi", "Now"), showNow], trail: [T("Kayıtlar", "Records"), showTrail], economy: [T("Ekonomi", "Economy"), showEconomy],
  bots: [T("Botlar", "Bots"), showBots], server: [T("Sunucu", "Server"), showServer],
};
let endView = () => {};

function show() {
  const name = kViews[location.hash.slice(1)] ? location.hash.slice(1) : "now";
  endView();
  byId("view").dataset.view = name;
  endView = kViews[name][1](byId("view"));
  for (const tab of byId("tabs").children) tab.classList.toggle("on", tab.hash === "#" + name);
}

function setHealth(isWell) {
  const health = byId("health");
  health.className = isWell ? "" : "lost";
  health.textContent = isWell ? "" : T("Sunucu yanıt vermiyor", "The server does not answer");
}

async function start() {
  if (!sessionStorage.token) return askForToken();
  const reply = await ask("items").catch((error) => tell(error.message, false));
  if (!reply) return;
  catalog = reply;
  const goods = make("datalist", {id: "goods"}, [...Object.values(kPurse), ...catalog.items.map((item) => item.name)].map((value) => make("option", {value})));
  byId("goods")?.remove();
  document.body.append(goods);
  show();
}

document.documentElement.lang = isTurkish ? "tr" : "en";
fill(byId("tabs"), Object.entries(kViews).map(([name, [label]]) => make("a", {href: "#" + name}, label)));
byId("language").textContent = isTurkish ? "EN" : "TR";
byId("language").onclick = () => { localStorage.language = isTurkish ? "en" : "tr"; location.reload(); };
window.addEventListener("hashchange", show);
document.addEventListener("keydown", (event) => event.key === "Escape" && closeCaptain());
prepareSearch();
start();
