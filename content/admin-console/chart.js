"use strict";
// The sea chart: every island where it lies, and every captain where he sails. Two map numbers share a row, and each
// number has two layers; map 1 is the southernmost.

const kMapSize = 132, kColumns = 4, kRows = 6;
const kActivities = {
  sailing: T("seyirde", "sailing"), combat: T("savaşta", "fighting"), harbor: T("limanda", "in harbour"),
  idle: T("duruyor", "lying still"), dead: T("battı", "sunk"),
};

function mapOrigin(number, layer) {
  const place = number - 1;
  return [kMapSize * (2 * (place % 2) + (layer > 1 ? 1 : 0)), kMapSize * Math.floor(place / 2)];
}
const isOnChart = (captain) => captain.map >= 1 && captain.map <= 12;
const readJson = (id) => JSON.parse(byId(id).textContent);

function islandOutlines() {
  const shapes = Object.fromEntries(readJson("shapes").map((shape) => [shape.name, shape.outline]));
  return [...readJson("islands"), ...readJson("scenery")].filter((island) => island.mapNumber <= 12 && shapes[island.shape])
    .map(({mapNumber, mapLayer, at, turn = 0, radius, shape}) => {
      const [left, low] = mapOrigin(mapNumber, mapLayer);
      const cos = Math.cos(turn * Math.PI / 180) * radius, sin = Math.sin(turn * Math.PI / 180) * radius;
      return shapes[shape].map(([x, y]) =>
        `${(left + at[0] + x * cos - y * sin).toFixed(1)},${(-(low + at[1] + x * sin + y * cos)).toFixed(1)}`).join(" ");
    });
}

class SeaChart {
  // `pick` hears of a captain's account when somebody presses his ship.
  constructor(pick) {
    this.pick = pick;
    this.ships = new Map();
    this.fleet = draw("g");
    const outlines = islandOutlines();
    this.picture = draw("svg", {class: "sea"},
      draw("g", {class: "shallows"}, outlines.map((points) => draw("polygon", {points}))),
      draw("g", {class: "islands"}, outlines.map((points) => draw("polygon", {points}))),
      Array.from({length: 24}, (_, i) => this.cell(Math.floor(i / 2) + 1, (i % 2) + 1)), this.fleet);
    this.elsewhere = make("p.elsewhere");
    this.element = make("div.chart", {}, this.picture, this.elsewhere);
    this.look(null);
  }

  cell(number, layer) {
    const [left, low] = mapOrigin(number, layer);
    const square = draw("rect", {x: left, y: -low - kMapSize, width: kMapSize, height: kMapSize});
    square.onclick = () => this.look(this.shown === square ? null : square, left, low);
    return draw("g", {class: "map"}, square, draw("text", {x: left + 5, y: -low - kMapSize + 14}, `${number}/${layer}`));
  }

  // At one map, or at the whole sea.
  look(square, left, low) {
    this.shown = square;
    this.picture.setAttribute("viewBox", square ? `${left} ${-low - kMapSize} ${kMapSize} ${kMapSize}`
      : `0 ${-kRows * kMapSize} ${kColumns * kMapSize} ${kRows * kMapSize}`);
    this.picture.classList.toggle("near", Boolean(square));
  }

  show(captains) {
    const gone = new Set(this.ships.keys());
    for (const captain of captains.filter(isOnChart)) {
      gone.delete(captain.acc);
      const ship = this.ships.get(captain.acc) ?? this.launch(captain);
      ship.setAttribute("class", "ship " + captain.activity);
      ship.style.transform = `translate(${captain.x}px, ${-captain.y}px)`;
      ship.querySelector("title").textContent = `${captain.name} · ${kActivities[captain.activity]}`;
      ship.querySelector("text").textContent = captain.name;
    }
    for (const account of gone) {
      this.ships.get(account).remove();
      this.ships.delete(account);
    }
    const away = captains.filter((captain) => !isOnChart(captain));
    fill(this.elsewhere, away.length > 0 && T(`Av ve bonus haritalarında: ${away.length}`, `On hunt and bonus maps: ${away.length}`));
  }

  launch({acc}) {
    const ship = draw("g", {}, draw("title"), draw("circle", {r: 1}), draw("text", {y: -2.2}, ""));
    ship.onclick = () => this.pick(acc);
    this.ships.set(acc, ship);
    this.fleet.append(ship);
    return ship;
  }
}
