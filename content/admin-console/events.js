"use strict";
// What happened: events of the audit log, whose texts are the server's own.

const kCategories = {
  "": T("Her şey", "Everything"), money: T("Para", "Money"), items: T("Mallar", "Goods"), combat: T("Savaş", "Combat"),
  player: T("Kaptanlar", "Captains"), chat: T("Sohbet", "Chat"), guild: T("Filolar", "Fleets"), staff: T("Yetkililer", "Staff"),
  security: T("Güvenlik", "Security"), system: T("Sistem", "System"), other: T("Diğer", "Other"),
};
const kSeverities = {0: T("hepsi", "all"), 1: T("önemli", "notable"), 2: T("uyarı", "warnings"), 3: T("alarm", "alarms")};

function eventLine(event, {showsCaptain = true} = {}) {
  const line = make("li." + ["info", "notice", "warn", "alert"][event.sev], {title: event.kind, event},
    make("time", {}, timeOf(event.t)),
    showsCaptain && event.acc > 0 && make("a", {onclick: () => openCaptain(event.acc)}, event.name || "#" + event.acc),
    make("span", {}, event.msg),
    event.actor && event.actor !== "system" && make("small", {}, event.actor));
  if (event.data) line.onclick = ({target}) => {
    if (target.tagName !== "A" && !line.querySelector("pre")) line.append(make("pre", {}, JSON.stringify(event.data, null, 1)));
    else line.querySelector("pre")?.remove();
  };
  return line;
}

// Puts events, the latest first, above those that the list has. The oldest go.
function putOnTop(list, events, options) {
  list.prepend(...events.map((event) => eventLine(event, options)));
  while (list.children.length > 300) list.lastChild.remove();
}

// Shows the latest events. Lines that are there already stay untouched: somebody may be reading one.
function showLatest(list, events, options) {
  if (isPressed(list)) return;
  const top = list.firstChild?.event, known = events.findIndex(({id, t}) => id === top?.id && t === top.t);
  if (known < 0) list.replaceChildren();
  putOnTop(list, known < 0 ? events : events.slice(0, known), options);
}

// The newest events, which go on coming. Of a busy sea, what captains earn and find by the second is left out
// unless somebody asks for it.
class EventFeed {
  static isNews = ({cat, sev}) => sev > 0 || (cat !== "money" && cat !== "items");

  constructor() {
    this.list = make("ol.events");
    this.last = 0;
    this.category = "news";
    this.element = card(T("Seyir defteri", "The log"),
      make("div.row", {}, select({news: T("Öne çıkanlar", "News"), ...kCategories}, "news", (category) => {
        this.category = category;
        this.beginAnew();
      })), this.list);
  }

  beginAnew() {
    this.last = 0;
    this.list.replaceChildren();
    return this.look();
  }

  async look() {
    const {last, category} = this, isNews = category === "news";
    const {events} = await ask("events", {since: last, limit: 500, cat: isNews ? "" : category});
    if (events.length === 0 || last !== this.last || category !== this.category || isPressed(this.list)) return;
    this.last = events.at(-1).id;
    putOnTop(this.list, events.reverse().filter((event) => !isNews || EventFeed.isNews(event)));
  }
}
