"use strict";
// What every part of the page builds with.

const isTurkish = (localStorage.language || navigator.language).startsWith("tr");
const T = (turkish, english) => (isTurkish ? turkish : english);
const locale = isTurkish ? "tr-TR" : "en-GB";

// make("button.gold", {onclick: save}, "Save"). A text stays a text, whatever a player has written into it.
function make(kind, properties = {}, ...children) {
  const [tag, ...classes] = kind.split(".");
  const element = document.createElement(tag || "div");
  element.classList.add(...classes);
  return fill(Object.assign(element, properties), ...children);
}

function draw(tag, attributes = {}, ...children) {
  const shape = document.createElementNS("http://www.w3.org/2000/svg", tag);
  for (const [name, value] of Object.entries(attributes)) shape.setAttribute(name, value);
  return fill(shape, ...children);
}

// Whatever is null or false is left out.
function fill(element, ...children) {
  element.replaceChildren(...children.flat().filter((child) => child !== null && child !== undefined && child !== false));
  return element;
}

// A click needs the line on which the button went down, so nobody renews a list meanwhile.
const isPressed = (list) => list.matches(":active");

const byId = (id) => document.getElementById(id);

// ---- Numbers and times

const number = (value) => Number(value).toLocaleString(locale);
const percent = (value) => (value / 100).toLocaleString(locale, {style: "percent"});
const short = (value) => Number(value).toLocaleString(locale, {notation: "compact", maximumFractionDigits: 1});

function timeOf(ms) {
  const time = new Date(ms), isToday = time.toDateString() === new Date().toDateString();
  const clock = time.toLocaleTimeString(locale, {hour: "2-digit", minute: "2-digit", second: "2-digit"});
  return isToday ? clock : time.toLocaleDateString(locale, {day: "2-digit", month: "2-digit"}) + " " + clock.slice(0, 5);
}

function span(seconds) {
  const days = Math.floor(seconds / 86400), hours = Math.floor(seconds / 3600) % 24, minutes = Math.floor(seconds / 60) % 60;
  if (days > 0) return T(`${days} gün ${hours} sa`, `${days} d ${hours} h`);
  if (hours > 0) return T(`${hours} sa ${minutes} dk`, `${hours} h ${minutes} min`);
  return minutes > 0 ? T(`${minutes} dk`, `${minutes} min`) : T(`${Math.floor(seconds)} sn`, `${Math.floor(seconds)} s`);
}

// ---- Controls

const card = (title, ...children) => make("section.card", {}, title && make("h2", {}, title), ...children);

function select(options, chosen, onchange) {
  const element = make("select", {}, Object.entries(options).map(([value, label]) => make("option", {value}, label)));
  element.value = chosen;
  element.onchange = () => onchange?.(element.value);
  return element;
}

// For orders: acts once for a double click, and not again before the answer is there.
function orderButton(kind, label, act) {
  const button = make(kind, {}, label);
  button.onclick = async ({detail}) => {
    if (detail > 1) return;
    button.disabled = true;
    try { await act(); } finally { button.disabled = false; }
  };
  return button;
}

// For what cannot be undone: acts at the second press.
function carefulButton(label, act) {
  const button = orderButton("button.red", label, () => {
    const asks = button.classList.toggle("asks");
    button.textContent = asks ? T("Emin misin?", "Are you sure?") : label;
    if (!asks) return act();
    setTimeout(() => { button.classList.remove("asks"); button.textContent = label; }, 4000);
  });
  return button;
}

function tell(message, isGood = true) {
  const notice = make(isGood ? "p" : "p.bad", {}, message);
  byId("notices").append(notice);
  setTimeout(() => notice.remove(), isGood ? 5000 : 9000);
}
