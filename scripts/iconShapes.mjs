// The icon set as one table, from each icon's name to its SVG path strings in drawing order, and the names that icons had
// before. Window code imports both from "virtual:icon-shapes".
import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

const SET = new URL('../node_modules/lucide-react/dist/', import.meta.url);
const ICONS = fileURLToPath(new URL('cjs/lucide-react.js', SET));
const NAMES = fileURLToPath(new URL('esm/dynamicIconImports.mjs', SET));

/** @typedef {Record<string, string>} Attributes */

/** @param {number} n */
const short = (n) => `${+n.toFixed(4)}`;

/** @param {number[]} numbers */
const join = (...numbers) => numbers.map(short).join(' ');

/** @param {number} cx @param {number} cy @param {number} rx @param {number} ry */
function ellipse(cx, cy, rx, ry) {
  const arc = `a${join(rx, ry)} 0 1 1 `;
  return `M${join(cx + rx, cy)}${arc}${join(-2 * rx, 0)}${arc}${join(2 * rx, 0)}`;
}

/** @param {Attributes} attributes */
function rect({ x = '0', y = '0', width, height, rx, ry }) {
  const [w, h] = [Number(width), Number(height)];
  const across = Math.min(Number(rx ?? ry ?? 0), w / 2);
  const down = Math.min(Number(ry ?? rx ?? 0), h / 2);
  /** @param {number} dx @param {number} dy */
  const corner = (dx, dy) => (across && down ? `a${join(across, down)} 0 0 1 ${join(dx, dy)}` : '');
  return [
    `M${join(Number(x) + across, Number(y))}h${short(w - 2 * across)}${corner(across, down)}`,
    `v${short(h - 2 * down)}${corner(-across, down)}`,
    `h${short(2 * across - w)}${corner(-across, -down)}`,
    `v${short(2 * down - h)}${corner(across, -down)}z`,
  ].join('');
}

/** Paths that run as the browser draws these shapes. @type {Record<string, (attributes: Attributes) => string>} */
const AS_PATH = {
  path: ({ d = '' }) => d,
  circle: ({ cx, cy, r }) => ellipse(Number(cx), Number(cy), Number(r), Number(r)),
  ellipse: ({ cx, cy, rx, ry }) => ellipse(Number(cx), Number(cy), Number(rx), Number(ry)),
  line: ({ x1, y1, x2, y2 }) => `M${x1} ${y1}L${x2} ${y2}`,
  polyline: ({ points }) => `M${points}`,
  rect,
};

/** @returns {Promise<Record<string, string[]>>} */
async function readShapes() {
  const code = await readFile(ICONS, 'utf8');
  /** @type {Record<string, string[]>} */
  const shapes = {};
  for (const [, name = '', list = ''] of code.matchAll(/\bname: "([\w-]+)",[^[]*?\bnode: (\[.*?\]\s*\])/gs)) {
    /** @type {[kind: string, attributes: Attributes][]} */
    const node = JSON.parse(list.replace(/(\w+): "/g, '"$1": "'));
    shapes[name] = node.map(([kind, attributes]) => {
      const asPath = AS_PATH[kind];
      if (!asPath) throw new Error(`The icon "${name}" has a shape that can't be made a path: ${kind}`);
      return asPath(attributes);
    });
  }
  return Object.fromEntries(Object.entries(shapes).sort(([a], [b]) => (a < b ? -1 : 1)));
}

/** By the name that an icon has now. @returns {Promise<Record<string, string[]>>} */
async function readFormerNames() {
  const code = await readFile(NAMES, 'utf8');
  /** @type {Record<string, string[]>} */
  const former = {};
  for (const [, name = '', now = ''] of code.matchAll(/"([\w-]+)": .*\/([\w-]+)\.mjs/g)) {
    if (name !== now) former[now] = [...(former[now] ?? []), name];
  }
  return former;
}

const NAME = 'virtual:icon-shapes';
const RESOLVED = `\0${NAME}`;

/** @type {Promise<Record<string, string[]>[]> | undefined} */
let tables;

/** @returns {import('vite').Plugin} */
export function iconShapes() {
  return {
    name: 'icon-shapes',
    resolveId: (id) => (id === NAME ? RESOLVED : null),
    load: async (id) => {
      if (id !== RESOLVED) return null;
      tables ??= Promise.all([readShapes(), readFormerNames()]);
      // A text is parsed several times faster than the same table as code.
      const [shapes, former] = (await tables).map((table) => `JSON.parse(${JSON.stringify(JSON.stringify(table))})`);
      return `export default ${shapes};\nexport const FORMER_NAMES = ${former};`;
    },
  };
}
