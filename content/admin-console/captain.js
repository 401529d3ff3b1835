"use strict";
// All about one captain, and all that an operator can do for him or to him.

const kRoles = {0: T("Oyuncu", "Player"), 1: T("Moderatör", "Moderator"), 2: T("Yönetici", "Administrator")};
const kPurse = {
  gold: T("Altın", "Gold"), pearl: T("İnci", "Pearls"), coin: "Coin", xp: T("Tecrübe (XP)", "Experience (XP)"),
  questxp: T("Görev tecrübesi", "Quest experience"), elite: T("Elit puanı", "Elite points"), bp: T("Savaş puanı (BP)", "Battle points (BP)"),
};
const kMinutes = {
  10: T("10 dakika", "10 minutes"), 60: T("1 saat", "1 hour"), 1440: T("1 gün", "1 day"), 10080: T("1 hafta", "1 week"),
  43200: T("30 gün", "30 days"), 525600: T("1 yıl", "1 year"),
};

let closeCaptain = () => {};

function openCaptain(account) {
  closeCaptain();
  const panel = byId("captain"), facts = make("div.facts"), trail = make("ol.events");
  const close = () => closeCaptain();
  const title = make("h1", {}, "#" + account), badge = make("small");
  const deeds = deedsFor(account, () => look());
  let period = "";

  const look = async () => {
    const {player, live, history} = await ask("player", {acc: account});
    if (!player.found) return void fill(facts, make("p.empty", {}, T("Böyle bir hesap yok.", "There is no such account.")));
    fill(title, player.name || "#" + account);
    fill(badge, ["#" + account, live?.guild && `[${live.guild}]`, player.role > 0 && kRoles[player.role]].filter(Boolean).join(" · "));
    fill(facts, player.unreadable ? unreadableFile() : captainFacts(player, live));
    deeds.show(player, live);
    if (period) return;
    showLatest(trail, history, {showsCaptain: false});
    if (history.length === 0) fill(trail, make("li.empty", {}, T("Sunucu açıldığından beri olay yok. Öncesi için gün seç.", "Nothing since the server started. For what was before, choose days.")));
  };
  const readBack = oneAfterAnother(async () => {
    const days = period;
    trail.replaceChildren();
    if (!days) return look();
    const {events, message, messageEn} = await ask("history", {acc: account, days, limit: 1000}).catch(asReply);
    if (events) fill(trail, events.map((event) => eventLine(event, {showsCaptain: false})));
    else tell(T(message, messageEn), false);
  });

  fill(panel,
    make("header", {}, title, badge, make("button.close", {onclick: close, title: T("Kapat", "Close")}, "×")),
    make("div", {}, facts, deeds.element),
    card(T("İzi", "His trail"),
      make("div.row", {}, select({"": T("son olaylar", "latest events"), 1: T("bugün", "today"), 7: T("7 gün", "7 days"), 31: T("31 gün", "31 days")}, "", (days) => { period = days; readBack(); })),
      trail));
  panel.hidden = false;
  const stop = watch(4, look);
  closeCaptain = () => { stop(); panel.hidden = true; closeCaptain = () => {}; };
}

const kNoReason = "Belirtilmedi";  // as the server keeps it
const punishment = ({until, reason, by}) =>
  [until < 0 ? T("süresiz", "for good") : T("bitiş ", "until ") + timeOf(until * 1000),
    reason === kNoReason ? T("sebep yok", "no reason given") : reason, by].filter(Boolean).join(" · ");

// Nobody knows what he owns, so there is nothing to show, and nothing to give him back.
const unreadableFile = () => make("p.alarm", {}, make("b", {}, T("Kayıt dosyası okunamıyor.", "His file cannot be read.")), " ",
  T("Nedeni alarmlarda yazar. Onarılana kadar giriş yapamaz.", "The alarms say why. He cannot sign in until it is repaired."));

function captainFacts(player, live) {
  const fact = (name, value) => make("div", {}, make("small", {}, name), make("b", {}, value));
  const where = live && `${kActivities[live.activity]} · ${live.map}/${live.layer}`;
  return [
    make("p", {}, make(player.online ? "i.online" : "i"), player.online ? where ?? T("denizde", "at sea") : T("karada", "ashore"),
      player.banned && [make("em", {}, T("yasaklı", "banned")), make("small", {}, punishment(player.ban))],
      player.muted && [make("em", {}, T("susturulmuş", "muted")), make("small", {}, punishment(player.mute))],
      live?.invisible && make("em", {}, T("görünmez", "invisible"))),
    live && make("div.hull", {title: `${number(live.hp)} / ${number(live.maxHp)}`}, make("i", {style: `width: ${(live.hp / live.maxHp) * 100}%`}),
      make("span", {}, `${number(live.hp)} / ${number(live.maxHp)}`)),
    make("div.grid", {},
      fact(kPurse.gold, number(player.gold)), fact(kPurse.pearl, number(player.pearl)), fact(kPurse.coin, number(player.coin)),
      fact(T("Seviye", "Level"), player.level), fact("XP", number(player.totalXp)), fact("BP", number(player.bp)),
      live && fact(T("Hat", "Line"), Math.round(live.ping) + " ms"),
      live && live.bot >= 0 && fact(T("Bot şüphesi", "Bot score"), percent(live.bot))),
    live?.buffs.length > 0 && make("p.buffs", {}, live.buffs.map(({id, left}) =>
      make("span", {}, (catalog.buffs.find((buff) => buff.id === id)?.[T("tr", "en")] ?? id) + (left > 0 ? " · " + span(left) : "")))),
  ];
}

// The orders, a row for each kind. What needs a captain at sea is shown only for one who is there.
function deedsFor(acc, changed) {
  const act = async (op, parameters = {}) => { if (await order(op, {acc, ...parameters})) changed(); };
  const button = (label, op) => orderButton("button", label, () => act(op));
  const row = (label, ...controls) => [make("label", {}, label), make("div.row", {}, ...controls)];

  const amount = make("input.amount", {type: "number", min: 1, value: 1});
  const goods = make("input");
  goods.setAttribute("list", "goods");
  const move = (direction) => () => {
    const wanted = goods.value.trim();
    const unit = Object.keys(kPurse).find((each) => each === wanted.toLowerCase() || kPurse[each] === wanted);
    const item = catalog.items.find((each) => each.name === wanted);
    return unit ? act(direction + "_currency", {currency: unit, amount: amount.value})
                : act(direction + "_item", {itemId: item?.id ?? wanted, amount: amount.value});
  };
  const give = orderButton("button.green", T("Ver", "Give"), move("give"));

  const hide = button(T("Gizle", "Hide"), "invisible_on"), unhide = button(T("Göster", "Show"), "invisible_off");
  const days = make("input.amount", {type: "number", min: 1, max: 3650, value: 7, title: T("gün", "days")});
  const support = select(Object.fromEntries(catalog.buffs.map((buff) => [buff.id, buff[T("tr", "en")]])), catalog.buffs[0].id);
  let isPlaceTyped = false;
  const place = ["x", "y", "map", "layer"].map((name) => make("input.amount", {name, oninput: () => { isPlaceTyped = true; }}));
  const placeNames = ["X", "Y", T("Harita", "Map"), T("Katman", "Layer")];
  const atSea = [
    ...row(T("Gemisi", "Ship"), button(T("Onar", "Repair"), "heal"), button(T("Yüzdür", "Refloat"), "respawn"), hide, unhide),
    ...row(T("Destek", "Support"), days, support,
      orderButton("button.green", T("Ver", "Give"), () => act("apply_buff", {buffId: support.value, days: days.value})),
      carefulButton(T("Hepsini al", "Clear all"), () => act("clear_buffs"))),
    ...row(T("Yeri", "Place"), place.map((field, i) => make("label", {}, placeNames[i], field)),
      orderButton("button", T("Işınla", "Send there"), () => act("teleport", Object.fromEntries(place.map((field) => [field.name, field.value]))))),
  ];

  const minutes = select(kMinutes, 60), reason = make("input", {placeholder: T("Sebep", "Reason"), maxLength: 200});
  const punish = (op) => () => act(op, {minutes: minutes.value, reason: reason.value});
  const kick = carefulButton(T("At", "Kick"), punish("kick"));
  const unban = button(T("Yasağı kaldır", "Lift the ban"), "unban"), unmute = button(T("Konuşsun", "Let him speak"), "unmute");

  const role = select(kRoles, 0), highest = carefulButton(T("En yüksek seviye", "Highest level"), () => act("max_level"));
  const element = card(T("Emirler", "Orders"), make("div.deeds", {},
    row(T("Ambarı", "Hold"), amount, goods, give, orderButton("button", T("Al", "Take"), move("take"))),
    atSea,
    row(T("Ceza", "Punish"), minutes, reason),
    row("", carefulButton(T("Sustur", "Mute"), punish("mute")), carefulButton(T("Yasakla", "Ban"), punish("ban")), kick, unmute, unban),
    row(T("Rütbe", "Rank"), role, carefulButton(T("Rolü ver", "Give role"), () => act("set_role", {role: role.value})), highest)));

  element.hidden = true;  // until the server has said who he is
  let rank = 0;
  return {element, show(player, live) {
    element.hidden = player.unreadable;
    if (player.unreadable) return;
    for (const each of [...atSea, give, kick, highest]) each.hidden = !player.online;
    // Ashore he can lose shot, and nothing else changes hands.
    goods.placeholder = player.online ? T("Altın, gülle, top…", "Gold, shot, cannon…") : T("Gülle…", "Shot…");
    hide.hidden = live?.invisible;
    unhide.hidden = !live?.invisible;
    unban.hidden = !player.banned;
    unmute.hidden = !player.muted;
    // What the operator has changed is his.
    if (Number(role.value) === rank) role.value = player.role;
    rank = player.role;
    if (live && !isPlaceTyped) for (const field of place) field.value = Math.round(live[field.name]);
  }};
}
