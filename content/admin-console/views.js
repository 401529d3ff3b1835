"use strict";
// The page's views: each builds its elements into the page and gives back what ends its questions to the server.

// What the server told last, for all views.
const sea = {captains: [], frames: [], status: null, serverSince: Infinity};
let catalog = {items: [], buffs: []};

// Says whether another server answers than before, which counts its events anew.
async function lookAtServer() {
  const {status, frames} = await ask("status", {since: sea.frames.at(-1)?.t ?? 0});
  const before = sea.serverSince, leeway = 10;
  sea.serverSince = Date.now() / 1000 - status.uptimeSec;
  sea.status = status;
  sea.frames = [...sea.frames, ...frames].slice(-360);
  return sea.serverSince > before + leeway;
}

async function lookAtSea() {
  sea.captains = (await ask("live")).live.players.filter((captain) => captain.acc > 0);
}

// ---- Now

function showNow(view) {
  const chart = new SeaChart(openCaptain), feed = new EventFeed(), captains = new CaptainTable();
  const headline = make('p.headline'), curves = make('div.curves'), alarms = make('div');
  fill(
      view,
      make(
          'div.deck', {}, card(T('Deniz', 'The sea'), chart.element),
          make('div.middle', {}, make('section.card', {}, alarms, headline, curves), captains.element),
          feed.element));

  const tellOfSea = () => {
    chart.show(sea.captains);
    captains.show(sea.captains);
    fill(headline, ...headlineOf(sea));
  };
  const ends = [
    watch(2, async () => { await lookAtSea(); tellOfSea(); }),
    watch(5, async () => {
      const isAnother = await lookAtServer();
      fill(alarms, ...alarmsOf(sea.status));
      fill(curves, ...curvesOf(sea.frames));
      if (isAnother) await feed.beginAnew();
    }),
    watch(2, () => feed.look()),
  ];
  return () => ends.forEach((end) => end());
}

// What costs captains their progress unless somebody helps.
function alarmsOf({disk, trouble, restartWaits, audit}) {
  return [
    trouble &&
        make(
            'p.alarm', {},
            make(
                'b', {},
                T(`Disk yazmıyor: ${number(disk.queue)} dosya yalnızca bellekte.`,
                  `The disk takes nothing. Files that are in memory only: ${number(disk.queue)}.`)),
            ' ',
            restartWaits ? T('Yeniden başlatma, bu satır kaybolana kadar bekliyor.',
                             'The restart waits until this line is gone.') :
                           T('Bu satır kaybolmadan sunucuyu yeniden başlatma.',
                             'Do not restart the server before this line is gone.'),
            make('small', {}, trouble)),
    !audit.diskOk &&
        make(
            'p.alarm', {},
            make('b', {}, T('Denetim kayıtları diske yazılamıyor.', 'The audit log cannot be written.')))
  ];
}

function headlineOf({captains}) {
  const count = (activity) => captains.filter((captain) => captain.activity === activity).length;
  if (captains.length === 0) return [make("b", {}, T("Deniz boş.", "The sea is empty.")), " ", T("İlk kaptan gelince burada görünür.", "The first captain to come will show here.")];
  return [make("b", {}, T(`${captains.length} kaptan denizde`, `${captains.length} at sea`)),
    ...Object.entries(kActivities).filter(([activity]) => count(activity) > 0)
      .map(([activity, name]) => make("span." + activity, {}, `${count(activity)} ${name}`))];
}

function curvesOf(frames) {
  if (frames.length < 2) return [make("p.empty", {}, T("Eğriler yirmi saniye sonra başlar.", "The curves begin after twenty seconds."))];
  const times = frames.map((frame) => frame.t), of = (name) => frames.map((frame) => frame[name]);
  const whole = (value) => number(value < 10 ? Math.round(value * 10) / 10 : Math.round(value));
  return [
    curve({times, lines: [{values: of("online"), color: "var(--accent)", fills: true, label: T("kaptan", "captains")}]}),
    curve({times, limit: 50, unit: " ms", format: whole, lines: [
      {values: of("max"), color: "var(--brass-3)", label: T("en uzun kare", "longest frame")},
      {values: of("work"), color: "var(--good)", fills: true, label: T("iş", "work")}]}),
  ];
}

class CaptainTable {
  static columns = {
    name: T("Kaptan", "Captain"), level: T("Sv.", "Lv."), map: T("Harita", "Map"), hp: T("Gövde", "Hull"),
    activity: T("Ne yapıyor", "Doing"), ping: "ms", bot: "Bot",
  };

  constructor() {
    this.by = "name";
    this.down = false;
    this.body = make("tbody");
    const heads = Object.entries(CaptainTable.columns).map(([name, label]) =>
      make("th", {onclick: () => { this.down = this.by === name && !this.down; this.by = name; this.show(this.captains); }}, label));
    this.element = card(T("Kaptanlar", "Captains"), make("div.scroll", {}, make("table", {}, make("thead", {}, make("tr", {}, heads)), this.body)));
  }

  show(captains) {
    this.captains = captains;
    if (isPressed(this.body)) return;
    const key = (captain) => this.by === "hp" ? captain.hp / captain.maxHp : this.by === "map" ? captain.map * 10 + captain.layer : captain[this.by];
    const order = (a, b) => (typeof key(a) === "string" ? key(a).localeCompare(key(b), locale, {numeric: true}) : key(a) - key(b)) || a.acc - b.acc;
    const rows = [...captains].sort((a, b) => (this.down ? order(b, a) : order(a, b)));
    fill(this.body, rows.map((captain) => make("tr", {onclick: () => openCaptain(captain.acc)},
      make("td", {}, captain.guild && make("small", {}, `[${captain.guild}] `), captain.name),
      make("td", {}, captain.level), make("td", {}, `${captain.map}/${captain.layer}`),
      make("td", {}, make("div.hull", {}, make("i", {style: `width: ${(captain.hp / captain.maxHp) * 100}%`}))),
      make("td." + captain.activity, {}, kActivities[captain.activity]),
      make("td", {}, Math.round(captain.ping)), make("td", {}, captain.bot < 0 ? "" : Math.round(captain.bot)))));
  }
}

// ---- The trail of the last days

function showTrail(view) {
  const fields = {
    name: make("input", {placeholder: T("Kaptan, yetkili ya da #hesap", "Captain, staff or #account")}),
    kind: make("input", {placeholder: T("Olay türü, örneğin market", "Kind, for instance market")}),
    cat: select(kCategories, ""),
    unit: select({"": T("her birim", "any unit"), gold: kPurse.gold, pearl: kPurse.pearl, coin: "Coin", mojo: "Mojo", item: T("eşya", "items"),
      ammo: T("gülle", "ammunition"), cannon: T("top", "cannons"), sail: T("yelken", "sails"), harpoon: T("zıpkın", "harpoons"), pirate: T("korsan", "pirates")}, ""),
    dir: select({0: T("giren ve çıkan", "in and out"), 1: T("giren", "in"), "-1": T("çıkan", "out")}, 0),
    sev: select(kSeverities, 0),
    days: select({1: T("bugün", "today"), 3: T("3 gün", "3 days"), 7: T("7 gün", "7 days"), 31: T("31 gün", "31 days")}, 1),
  };
  const list = make("ol.events"), result = make("p.empty");
  const older = make("button", {hidden: true, onclick: () => find()}, T("Daha eskileri", "Older ones"));
  let wanted;
  const find = oneAfterAnother(async () => {
    if (!wanted) {
      wanted = Object.fromEntries(Object.entries(fields).map(([name, field]) => [name, field.value]));
      const account = Number(wanted.name.match(/^\s*#(\d+)\s*$/)?.[1]);
      if (account > 0 && account < 2 ** 31) Object.assign(wanted, {acc: account, name: ""});
      list.replaceChildren();
      older.hidden = true;
    }
    fill(result, T("Aranıyor…", "Searching…"));
    older.disabled = true;
    const last = list.lastChild?.event;
    const reply = await ask("history", {...wanted, before: last?.t ?? 0, beforeId: last?.id ?? 0, limit: 300}).catch(asReply);
    older.disabled = false;
    if (!reply.events) return void fill(result, T(reply.message, reply.messageEn));
    list.append(...reply.events.map((event) => eventLine(event)));
    older.hidden = reply.events.length < 300;
    fill(result, T(`${number(list.children.length)} olay, ${reply.scan.mb} MB okundu`, `${number(list.children.length)} events, ${reply.scan.mb} MB read`),
      reply.scan.truncated && T(" (arama yarıda kesildi: daha az gün seç)", " (cut short: choose fewer days)"));
  });
  const begin = () => { wanted = null; find(); };
  fill(view, card(T("Kayıtlarda ara", "Search the records"),
    make("form.row", {onsubmit: (event) => { event.preventDefault(); begin(); }, onchange: ({target}) => target.matches("select") && begin()},
      Object.values(fields), make("button.gold", {}, T("Ara", "Search"))),
    result, list, older));
  begin();
  return () => {};
}

// ---- Money

function showEconomy(view) {
  const currency = select({gold: kPurse.gold, pearl: kPurse.pearl, coin: "Coin", mojo: "Mojo", bp: kPurse.bp}, "gold", () => look());
  const days = select({1: T("bugün", "today"), 7: T("7 gün", "7 days"), 31: T("31 gün", "31 days")}, 1, () => look());
  const result = make("div.economy");
  const look = oneAfterAnother(async () => {
    fill(result, make("p.empty", {}, T("Hesaplanıyor…", "Counting…")));
    const reply = await ask("economy", {cur: currency.value, days: days.value, limit: 100}).catch(asReply);
    if (!reply.economy) return void fill(result, make("p.empty", {}, T(reply.message, reply.messageEn)));
    const {rows, faucets, sinks} = reply.economy, unit = reply.cur;
    const sources = (of) => of[unit].map(({src, amount}) => ({name: src, value: amount}));
    const total = (of) => sources(of).reduce((sum, {value}) => sum + value, 0);
    fill(result,
      card(T(`Kazanılan: ${short(total(faucets))}`, `Earned: ${short(total(faucets))}`), bars(sources(faucets), "var(--good)")),
      card(T(`Harcanan: ${short(total(sinks))}`, `Spent: ${short(total(sinks))}`), bars(sources(sinks), "var(--bad)")),
      card(unit === "bp" ? T("Kazandıklarına göre kaptanlar", "Captains by what they earned") : T("Harcadıklarına göre kaptanlar", "Captains by what they spent"), make("div.scroll", {}, make("table", {},
        make("thead", {}, make("tr", {}, [T("Kaptan", "Captain"), T("kazandı", "earned"), T("harcadı", "spent")].map((name) => make("th", {}, name)))),
        make("tbody", {}, rows.filter(({earned, spent}) => earned[unit] || spent[unit]).map((row) => make("tr", {onclick: () => openCaptain(row.acc)},
          make("td", {}, row.name || "#" + row.acc), make("td", {}, number(row.earned[unit])), make("td", {}, number(row.spent[unit])))))))));
  });
  fill(view, make("div.row", {}, currency, days), result);
  look();
  return () => {};
}

// ---- Bots

// What speaks for a bot, in words. The number behind each is how much it weighs.
const kSigns = {
  moveIntervalCv: T("hep aynı arayla yön veriyor", "steers at an even beat"),
  moveIntervalRegularity: T("araları saniyesi saniyesine eşit", "his beats are equal to the second"),
  movesPerMinute: T("çok sık yön veriyor", "steers very often"), attacksPerMinute: T("çok sık saldırıyor", "attacks very often"),
  activeMinuteRatio: T("boş dakikası yok", "has no idle minute"), longestIdleRatio: T("hiç ara vermiyor", "never rests"),
  destRepeatRatio: T("hep aynı yerlere gidiyor", "returns to the same places"), destSpreadNorm: T("küçük bir alanda kalıyor", "stays in a small area"),
  sessionHours: T("saatlerdir oynuyor", "has played for hours"), chatPerHour: T("hiç konuşmuyor", "never talks"),
  throttlePerHour: T("elin yetişemeyeceği hızda emir veriyor", "orders faster than a hand"),
  gridAlignRatio: T("tıkları bir ızgaraya oturuyor", "clicks on a grid"), routeCycleScore: T("aynı turu yineliyor", "sails the same round"),
};

function signOf(reason) {
  const [, name, weight] = reason.match(/^(\w+)=.*\((.*)\)$/);
  return make("span", {title: reason}, `${kSigns[name]} (${weight})`);
}

function showBots(view) {
  const list = make("div.suspects"), about = make("p.empty");
  const look = async () => {
    const {suspects, model, unwatched} = await ask("bots");
    if (isPressed(list)) return;
    fill(list, suspects.map((suspect) => make("article", {onclick: () => openCaptain(suspect.acc)},
      make("div.score" + (suspect.score >= 80 ? ".alert" : suspect.score >= 60 ? ".warn" : ""), {}, percent(suspect.score)),
      make("div", {}, make("b", {}, suspect.name || "#" + suspect.acc),
        make("small", {}, T(` ${suspect.sessionMin} dk · ${suspect.moves} rota · ${suspect.attacks} saldırı · ${suspect.throttles} geri çevrilen`,
          ` ${suspect.sessionMin} min · ${suspect.moves} courses · ${suspect.attacks} attacks · ${suspect.throttles} refused`)),
        make("p", {}, suspect.reasons.map(signOf))))),
      suspects.length === 0 && make("p.empty", {}, T("Henüz kimse iki dakikadır oynamıyor.", "Nobody has played for two minutes yet.")));
    fill(about, T(`Yüksek puan şüphedir, kanıt değil. Model: ${model.source} ${model.trainedAt}`, `A high score is a suspicion, no proof. Model: ${model.source} ${model.trainedAt}`),
      unwatched > 0 && make("b", {}, T(` ${unwatched} kaptan izlenmiyor: aynı anda en çok 513 kişi izlenir.`, ` ${unwatched} captains are not watched: 513 at once are the most.`)));
  };
  fill(view, card(T("Kim betik gibi oynuyor?", "Who plays like a script?"), about, list));
  return watch(10, look);
}

// ---- The server itself

function showServer(view) {
  const seconds = select({30: T("30 saniye", "30 seconds"), 60: T("1 dakika", "1 minute"), 300: T("5 dakika", "5 minutes"), 900: T("15 dakika", "15 minutes")}, 60);
  const alarms = make("div"), curves = make("div.curves"), facts = make("div.grid");
  fill(view,
    card(T("Son bir saat", "The last hour"), curves),
    card(T("Yeniden başlatma", "Restart"), make("p", {}, T("Herkes geri sayımı görür; hesaplar kaydedilir.", "Everybody sees the countdown, and every account is saved.")), alarms,
      make("div.row", {}, seconds, carefulButton(T("Yeniden başlat", "Restart"), () => order("restart_server", {seconds: seconds.value})),
        orderButton("button", T("İptal et", "Cancel it"), () => order("cancel_restart")))),
    card(T("Disk ve kayıtlar", "Disk and records"), facts));
  return watch(5, async () => {
    await lookAtServer();
    fill(alarms, ...alarmsOf(sea.status));
    fill(curves, ...curvesOf(sea.frames));
    const {disk, audit, connections, online, hitches, events, uptimeSec} = sea.status;
    const fact = (name, value) => make("div", {}, make("small", {}, name), make("b", {}, value));
    fill(facts, fact(T("Açık", "Up for"), span(uptimeSec)), fact(T("Bağlantı / gemi", "Connections / ships"), `${connections} / ${online}`), fact(T("Takılma (10 sn)", "Hitches (10 s)"), hitches),
      fact(T("Yazılmayı bekleyen dosya", "Files that wait"), disk.queue), fact(T("Başarısız yazma", "Failed writes"), disk.failed),
      fact(T("Olay", "Events"), number(events)), fact(T("Kayıt klasörü", "Audit folder"), `${audit.diskMB} / ${audit.diskCapMB} MB`),
      fact(T("Kayıp olay satırı", "Lost lines"), audit.dropped));
  });
}
