"use strict";
// Curves over time. Each line is {values, color, fills}; `times` are Unix seconds, `limit` a value that should not be
// passed.

function curve({times, lines, limit = 0, unit = "", format = number}) {
  const width = 600, height = 100;
  const highest = Math.max(1, limit * 1.1, ...lines.flatMap((line) => line.values)) * 1.05;
  const first = times[0], range = Math.max(1, times.at(-1) - first);
  const x = (i) => ((times[i] - first) / range) * width, y = (value) => height - (value / highest) * height;

  const picture = draw("svg", {viewBox: `0 0 ${width} ${height}`, preserveAspectRatio: "none"});
  for (const {values, color, fills} of lines) {
    const way = values.map((value, i) => `${x(i).toFixed(1)},${y(value).toFixed(1)}`).join(" L");
    if (fills) picture.append(draw("path", {d: `M0,${height} L${way} L${width},${height}Z`, fill: color, opacity: 0.22}));
    picture.append(draw("path", {d: "M" + way, stroke: color, fill: "none"}));
  }
  if (limit) picture.append(draw("path", {d: `M0,${y(limit)} H${width}`, class: "limit"}));

  const words = make("figcaption"), mark = make("i");
  const box = make("figure.curve", {}, picture, mark, words);
  const say = (i) => fill(words, make("time", {}, timeOf(times[i] * 1000).slice(0, 5)),
    lines.filter((line) => line.label).map((line) =>
      make("span", {style: `color: ${line.color}`}, `${line.label} ${format(line.values[i])}${unit}`)));
  say(times.length - 1);
  box.onmousemove = (event) => {
    const at = first + (event.offsetX / box.clientWidth) * range;
    const i = times.reduce((best, time, j) => (Math.abs(time - at) < Math.abs(times[best] - at) ? j : best), 0);
    mark.style.left = (x(i) / width) * 100 + "%";
    say(i);
  };
  box.onmouseleave = () => { mark.style.left = ""; say(times.length - 1); };
  return box;
}

// Bars beside each other's names: [{name, value}], the longest first.
function bars(rows, color) {
  const most = Math.max(1, ...rows.map((row) => row.value));
  return make("ul.bars", {}, rows.map((row) => make("li", {title: number(row.value)},
    make("span", {}, row.name), make("i", {style: `width: ${(row.value / most) * 100}%; background: ${color}`}),
    make("b", {}, short(row.value)))));
}
