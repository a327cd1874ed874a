import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { parseArgs } from 'node:util';
import { chooseEmblem } from './pictures/emblemChoice';
import { clamp } from '../../src/engine/clamp';

const HELP = `npx tsx tools/content/draft.ts list.json Shop/Shop [Shop/ ...] [--write]

Writes first drafts of screens from a list of what they must hold; an address that ends in "/" means a whole package.
--write puts them into content/ui, but never over an existing screen.

{"Shop/Shop": {"says": "window with goods", "children": {
  "btn_refresh": {"kind": "button"}, "lst_goods": {"kind": "list", "row": {"children": {"title": {"kind": "text"}}}}},
  "controllers": {"c_tab": {"0": "goods", "1": "sell"}}, "transitions": {"ani_show": ""}}}`;

/** What a part of a screen must hold, as the list in `HELP` describes it. */
interface Wish {
  kind?: string;
  says?: string;
  widget?: string;
  shared?: string;
  component?: string;
  item?: string;
  row?: Wish;
  children?: Record<string, Wish>;
  controllers?: Record<string, Record<string, string>>;
  transitions?: Record<string, string>;
  numbers?: string;
}

/** Lines of XML for a part of the drafted screen, and the width and height that the part needs. */
interface Block {
  lines: string[];
  w: number;
  h: number;
  /** Whether the part takes the remaining space. */
  grows?: boolean;
}

/** Elements of the kit for shared components, with the size that they need. */
const PARTS: Record<string, [tag: string, w: number, h: number]> = {
  ComSlot: ['slot', 96, 96],
  slot: ['slot', 96, 96],
  PlayerHead: ['head', 80, 80],
  head: ['head', 80, 80],
  LegionFlag: ['flag', 64, 80],
  flag: ['flag', 64, 80],
  legion_flag: ['flag', 64, 80],
  star: ['stars', 128, 24],
  ComHero: ['hero', 108, 140],
  hero: ['hero', 108, 140],
  PriceButton: ['pricebutton', 160, 50],
  PriceLabel: ['price', 110, 28],
  ResShow: ['resource', 144, 40],
  skill_slot: ['skill', 96, 96],
};
const GAP = 12;
const WIDEST_ROW = 1100;
const BACKGROUND_NAME = /(^|_)(bg|back|mask|ground)/i;
const TABS_NAME = /tab|type|page|menu/i;

const indent = (lines: string[]) => lines.map((line) => `  ${line}`);
const attributesText = (values: Record<string, string | number | undefined>) =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([name, value]) => ` ${name}="${String(value).replaceAll('&', '&amp;').replaceAll('"', '&quot;')}"`)
    .join('');

/** A caption that fits the name of a child: "Buy all" for "btn_buy_all". */
function caption(name: string): string {
  const words = name
    .replace(/^(btn|txt|text|lst|com|lod|img|bar|tab|title)_?/i, '')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/[_\d]+/g, ' ')
    .trim()
    .toLowerCase();
  return words === 'ok' ? 'OK' : words.charAt(0).toUpperCase() + words.slice(1);
}

/**
 * The children by name. A name with a placeholder, such as "star_*", becomes one child for each of its `numbers`, such
 * as "1-5", but at most 12 children.
 */
function numberedChildren(children: Record<string, Wish> = {}): [string, Wish][] {
  return Object.entries(children).flatMap(([name, wish]): [string, Wish][] => {
    if (!/[*<]/.test(name)) return [[name, wish]];
    const [from, to] = (wish.numbers ?? '1-3').split('-').map(Number);
    return Array.from({ length: Math.min((to || from) - from + 1, 12) }, (_, i) => [
      name.replace(/\*|<.*?>/, String(from + i)),
      wish,
    ]);
  });
}

/** The controllers (states) of a component. Without `pages` a controller has two pages. */
function controllers(wish: Wish): string[] {
  return Object.entries(wish.controllers ?? {})
    .filter(([name]) => name !== 'button')
    .map(([name, pages]) => {
      const last = Math.max(1, ...Object.keys(pages).map(Number).filter(Number.isInteger));
      return `<controller${attributesText({ name, pages: last > 1 ? ','.repeat(last) : undefined })}/>`;
    });
}

/** Simple animations as a first draft: the component appears, or pulsates if the animation never ends. */
function transitions(wish: Wish): string[] {
  return Object.entries(wish.transitions ?? {}).flatMap(([name, description]) => {
    const isEndless = /endless|loop|by itself/.test(description);
    return [
      `<transition${attributesText({ name: name.replace(/\*|<.*?>/, '0'), auto: isEndless ? '-1' : undefined })}>`,
      isEndless ? '  <key at="0" for="900" alpha="1 > 0.6"/>' : '  <key at="0" for="250" alpha="0 > 1"/>',
      '</transition>',
    ];
  });
}

function container(tag: string, values: Record<string, string | number | undefined>, inside: string[]): string[] {
  return inside.length
    ? [`<${tag}${attributesText(values)}>`, ...indent(inside), `</${tag}>`]
    : [`<${tag}${attributesText(values)}/>`];
}

const singleLine = (text: string, w: number, h: number, grows?: boolean): Block => ({ lines: [text], w, h, grows });

/** Buttons that every screen has in the same form, recognised by their names. Null for all others. */
function standardButton(name: string): Block | null {
  const adds = /add|plus/i.test(name);
  if (/close/i.test(name)) return singleLine(`<close${attributesText({ name })}/>`, 44, 44);
  if (/help|tips$/i.test(name)) return singleLine(`<help${attributesText({ name })}/>`, 44, 44);
  if (/left|right/i.test(name))
    return singleLine(`<arrow${attributesText({ name, to: /left/i.test(name) ? 'left' : 'right' })}/>`, 44, 64);
  if (/ten|10/.test(name)) {
    const values = { name, title: adds ? '+10' : '-10', kind: 'plain', size: 'small' };
    return singleLine(`<button${attributesText(values)}/>`, 88, 44);
  }
  if (/_(add|plus|reduce|less|lessen|min|minus)$/i.test(name))
    return singleLine(`<part${attributesText({ name, src: adds ? 'btn_plus' : 'btn_minus' })}/>`, 44, 44);
  return null;
}

/**
 * A button. One that contains more than a title and an icon becomes a component of its own. Buttons for the main action
 * of a screen are golden, the others blue.
 */
function button(name: string, wish: Wish): Block {
  const standard = standardButton(name);
  if (standard) return standard;
  const hasFurtherChildren = Object.keys(wish.children ?? {}).some((child) => child !== 'title' && child !== 'icon');
  const hasFurtherControllers = Object.keys(wish.controllers ?? {}).some((controller) => controller !== 'button');
  if (hasFurtherChildren || hasFurtherControllers) return draftInnerComponent(name, { ...wish, kind: 'button' });
  const title = caption(name);
  const isMainAction = /buy|ok|sure|use|start|get|enter|attack|challenge|confirm|reward|up$/i.test(name);
  return singleLine(
    `<button${attributesText({ name, title, kind: isMainAction ? undefined : 'blue' })}/>`,
    Math.max(128, title.length * 12 + 48),
    50,
  );
}

/** A component that is written inside the screen. */
function draftInnerComponent(name: string, wish: Wish): Block {
  const type = ['button', 'label', 'check', 'radio'].includes(wish.kind ?? '') ? wish.kind : undefined;
  const isLabel = type === 'label';
  // Checkboxes and radio buttons are buttons with a mode.
  const isButton = !!type && !isLabel;
  const mode = type === 'check' || type === 'radio' ? type : undefined;
  const { lines, w, h, grows } = draftContents(wish, false, isLabel);
  const width = Math.max(w, 44);
  const height = Math.max(h, isLabel ? 24 : 44);
  const background = isButton
    ? [
        '<controller name="button"/>',
        '<image src="plain" left="0" top="0" right="0" bottom="0" show="button:0"/>',
        '<image src="plain_on" left="0" top="0" right="0" bottom="0" show="button:1"/>',
      ]
    : [];
  const values = {
    name,
    type: mode ? 'button' : type,
    mode,
    ...(grows ? { grow: 1, minw: Math.min(width, 420) } : { size: `${width} ${height}` }),
    dir: isLabel ? 'row' : undefined,
    gap: GAP,
    align: grows ? undefined : 'center',
    justify: isButton ? 'center' : undefined,
  };
  return {
    lines: container('com', values, [...controllers(wish), ...background, ...lines, ...transitions(wish)]),
    w: width,
    h: height,
    grows,
  };
}

/** A list at the side of the screen. Its selected entry decides what the rest of the screen shows. */
function menu(name: string, row: Wish): Block {
  const marks = numberedChildren(row.children)
    .filter(([child]) => child !== 'title')
    .flatMap(([child, wish]) => draftChild(child, wish, true).lines);
  const item = container(
    'item',
    { type: 'button', mode: 'radio', press: 'none', size: '* 50', dir: 'row', pad: '0 14', gap: 10 },
    [
      '<controller name="button"/>',
      ...controllers(row),
      '<image src="tab_off" left="0" top="0" right="0" bottom="0" show="button:0"/>',
      '<image src="tab_on" left="0" top="0" right="0" bottom="0" show="button:1"/>',
      ...marks,
      '<text name="title" font="bold" grow="1"><look on="button:1" color="dark"/></text>',
    ],
  );
  return {
    lines: container('list', { name, w: 190, gap: 8, select: 'single', stretch: 'true' }, item),
    w: 190,
    h: 300,
  };
}

/** Whether the entries of a list are so simple that they can be small tiles side by side, instead of wide rows. */
function fitsIntoTile(children: [string, Wish][]): boolean {
  const texts = children.filter(([, { kind }]) => kind === 'text');
  const isLarge = ({ kind = '', widget, shared }: Wish) =>
    ['list', 'component', 'button', 'progress'].includes(kind) && !PARTS[widget ?? shared ?? ''];
  return children.length <= 4 && texts.length <= 2 && !children.some(([, child]) => isLarge(child));
}

/** A list of items, of heroes, or of entries that are drafted here: as tiles or as rows. */
function list(name: string, wish: Wish): Block {
  const row = wish.row ?? {};
  const [kitTag] = PARTS[row.widget ?? row.shared ?? ''] ?? [];
  const children = numberedChildren(row.children);
  const grid = { name, layout: 'flow', gap: GAP, grow: 1 };
  if (kitTag === 'slot' || (!children.length && (wish.item ?? '').includes('Slot')))
    return singleLine(`<list${attributesText({ ...grid, item: 'Common/Com_Slot_Default' })}/>`, 420, 110, true);
  if (kitTag === 'hero')
    return singleLine(`<list${attributesText({ ...grid, item: 'Common/hero_card' })}/>`, 460, 300, true);
  const tiles = fitsIntoTile(children);
  const inside = draftContents(row, true, !tiles);
  const height = Math.max(tiles ? inside.h + 20 : inside.h + 16, 48);
  const item = container(
    'item',
    {
      type: 'button',
      press: 'none',
      size: tiles ? `${Math.max(inside.w + 20, 120)} ${height}` : `* ${height}`,
      dir: tiles ? undefined : 'row',
      pad: tiles ? '10' : '8 14',
      gap: tiles ? 6 : 14,
      align: 'center',
    },
    [
      '<controller name="button"/>',
      ...controllers(row),
      '<image src="row" left="0" top="0" right="0" bottom="0" show="button:0"/>',
      '<image src="row_on" left="0" top="0" right="0" bottom="0" show="button:1"/>',
      ...inside.lines,
      ...transitions(row),
    ],
  );
  return {
    lines: container('list', tiles ? grid : { name, gap: 8, grow: 1, stretch: 'true' }, item),
    w: tiles ? 460 : Math.max(inside.w + 40, 420),
    h: 300,
    grows: true,
  };
}

/** A text. In a row it takes the space that is left. */
function text(name: string, { kind }: Wish, inRow: boolean): Block {
  const isTitle = name === 'title' || /name$/i.test(name);
  const look = { font: isTitle ? 'bold' : undefined, color: isTitle ? undefined : 'dim' };
  return singleLine(
    `<${kind}${attributesText({ name, ...look, ...(inRow ? { grow: 1 } : { w: 150, align: 'center' }) })}/>`,
    150,
    24,
  );
}

const input = (name: string, _wish: Wish, across: boolean): Block => ({
  lines: container('row', { skin: 'well', h: 44, pad: '0 12', grow: across ? 1 : undefined }, [
    `<input${attributesText({ name, grow: 1, valign: 'middle', h: 40 })}/>`,
  ]),
  w: 220,
  h: 44,
});

function image(name: string): Block {
  const { emblem } = chooseEmblem('Icon', caption(name) || name, caption(name));
  return singleLine(`<icon${attributesText({ name, icon: emblem, size: 32 })}/>`, 32, 32);
}

/**
 * The functions that draft a child, by the kind of the child. Children of other kinds become a price or a component.
 */
const BLOCKS: Record<string, ((name: string, wish: Wish, across: boolean) => Block) | undefined> = {
  text,
  rich: text,
  button,
  check: (name) => singleLine(`<check${attributesText({ name, title: caption(name) })}/>`, 150, 44),
  radio: (name) => singleLine(`<tab${attributesText({ name, title: caption(name), w: 130 })}/>`, 130, 44),
  input,
  progress: (name) => singleLine(`<bar${attributesText({ name, w: 200, max: 100, value: 60 })}/>`, 200, 16),
  slider: (name) => singleLine(`<slider${attributesText({ name, w: 300, max: 100 })}/>`, 300, 44),
  combo: (name) => singleLine(`<combo${attributesText({ name })}/>`, 200, 44),
  list,
  tree: list,
  loader: (name) => singleLine(`<loader${attributesText({ name, w: 48, h: 48 })}/>`, 48, 48),
  image,
  clip: (name) => singleLine(`<clip${attributesText({ name, src: 'Common/ani_side', w: 64, h: 64 })}/>`, 64, 64),
  graph: (name) => singleLine(`<graph${attributesText({ name, w: 2, h: 2 })}/>`, 2, 2),
  group: (name) => singleLine(`<row${attributesText({ name })}/>`, 2, 2),
};

function isPrice(name: string, { kind, children }: Wish): boolean {
  if (!children) return /price|cost|money|need/i.test(name);
  return kind === 'label' && Object.keys(children).sort().join() === 'icon,title';
}

/** Drafts one child: as an element of the kit if there is one for it, else by its kind. */
function draftChild(name: string, wish: Wish, inRow: boolean): Block {
  const isSlot = (wish.component ?? '').includes('Com_Slot') || (/slot/i.test(name) && !wish.children);
  const kitPart = PARTS[wish.widget ?? ''] ?? PARTS[wish.shared ?? ''] ?? (isSlot ? PARTS.slot : undefined);
  if (kitPart) {
    const [tag, width, height] = kitPart;
    return singleLine(`<${tag}${attributesText({ name })}/>`, width, height);
  }
  const draft = BLOCKS[wish.kind ?? ''];
  if (draft) return draft(name, wish, inRow);
  if (isPrice(name, wish)) return singleLine(`<price${attributesText({ name })}/>`, 110, 28);
  return draftInnerComponent(name, wish.children ? wish : { ...wish, children: { title: { kind: 'text' } } });
}

const isMenu = (name: string, wish: Wish) =>
  wish.kind === 'list' &&
  TABS_NAME.test(name) &&
  !!wish.row?.children?.title &&
  Object.keys(wish.row.children).length <= 3;

type Band = 'tabs' | 'texts' | 'things' | 'lists' | 'buttons';

/** The children of a component, sorted by their place in the draft. */
interface Sorted {
  /** Backgrounds, which lie below everything else. */
  grounds: string[];
  menus: Block[];
  /** Amounts of resources, shown at the upper edge of the screen. */
  resources: string[];
  /** All other children, in rows from top to bottom. */
  bands: Record<Band, Block[]>;
}

function ground(name: string, { kind }: Wish, inList: boolean): string {
  const edges = { left: 0, top: 0, right: 0, bottom: 0 };
  return kind === 'loader'
    ? `<loader${attributesText({ name, fit: 'stretch', ...edges })}/>`
    : `<image${attributesText({ name, src: inList ? 'well' : 'panel', ...edges })}/>`;
}

function bandOf(kind: string, { grows }: Block): Band {
  if (kind === 'radio') return 'tabs';
  if (grows) return 'lists';
  if (kind === 'text' || kind === 'rich') return 'texts';
  return ['button', 'check', 'input', 'slider'].includes(kind) ? 'buttons' : 'things';
}

/** Drafts the children of a component and sorts them by their place. */
function sortChildren(wish: Wish, inList: boolean, isRow: boolean): Sorted {
  const sorted: Sorted = {
    grounds: [],
    menus: [],
    resources: [],
    // The order of the bands is that on the screen. Entries of lists begin with their pictures.
    bands: inList
      ? { things: [], texts: [], tabs: [], lists: [], buttons: [] }
      : { tabs: [], texts: [], things: [], lists: [], buttons: [] },
  };
  const children = numberedChildren(wish.children);
  for (const [name, child] of children) {
    const kind = child.kind ?? '';
    const isFrame = /^com_(window|dialog)$/.test(name) || child.widget === 'Frame';
    // The attribute `frame` of the component adds the frame.
    if (isFrame) continue;
    if (['loader', 'image', 'graph'].includes(kind) && BACKGROUND_NAME.test(name))
      sorted.grounds.push(ground(name, child, inList));
    else if (!inList && children.length > 1 && isMenu(name, child)) sorted.menus.push(menu(name, child.row!));
    else {
      const block = draftChild(name, child, isRow);
      if (child.widget === 'ResShow') sorted.resources.push(...block.lines);
      else sorted.bands[bandOf(kind, block)].push(block);
    }
  }
  return sorted;
}

function inOneRow({ things, texts, lists, buttons, tabs }: Sorted['bands']): Block {
  const blocks = [...things, ...texts, ...lists, ...buttons, ...tabs];
  return {
    lines: blocks.flatMap((made) => made.lines),
    w: blocks.reduce((sum, made) => sum + made.w + 14, 0),
    h: Math.max(24, ...blocks.map((made) => made.h)),
    grows: lists.length > 0,
  };
}

/** Arranges the children in rows, one for each `Band` that has children. */
function inRows(bands: Sorted['bands'], inList: boolean): Block {
  const lines: string[] = [];
  let w = 0;
  let h = 0;
  for (const [band, blocks] of Object.entries(bands)) {
    if (!blocks.length) continue;
    const linesOfBand = blocks.flatMap((block) => block.lines);
    const widthInOneRow = blocks.reduce((sum, made) => sum + made.w + GAP, -GAP);
    // A band that is too wide wraps into several rows.
    const rows = Math.ceil(widthInOneRow / WIDEST_ROW);
    w = Math.max(w, Math.min(widthInOneRow, WIDEST_ROW));
    h += Math.max(...blocks.map((made) => made.h)) * rows + GAP * (rows - 1) + (h ? GAP : 0);
    const justify = band === 'tabs' ? undefined : 'center';
    if (blocks.length === 1 && (band === 'lists' || inList)) lines.push(...linesOfBand);
    else if (band === 'lists') lines.push(...container('row', { gap: GAP, grow: 1, align: 'stretch' }, linesOfBand));
    else lines.push(...container('row', { gap: GAP, justify, wrap: rows > 1 ? 'true' : undefined }, linesOfBand));
  }
  return { lines, w, h, grows: bands.lists.length > 0 };
}

/** Arranges the children in rows by kind, with menus at the left side. With `isRow`, all of them are in one row. */
function draftContents(wish: Wish, inList: boolean, isRow = false): Block {
  const { grounds, menus, resources, bands } = sortChildren(wish, inList, isRow);
  const lines = [...grounds];
  if (resources.length) lines.push(...container('row', { unframed: 'true', right: 90, top: 12, gap: 14 }, resources));
  if (isRow) {
    const row = inOneRow(bands);
    return { ...row, lines: [...lines, ...row.lines] };
  }
  const rows = inRows(bands, inList);
  if (!menus.length)
    return { lines: [...lines, ...rows.lines], w: Math.max(rows.w, 44), h: Math.max(rows.h, 24), grows: rows.grows };
  const beside = [...menus.flatMap((made) => made.lines), ...container('column', { grow: 1, gap: GAP }, rows.lines)];
  return {
    lines: [...lines, ...container('row', { grow: 1, gap: 16, align: 'stretch' }, beside)],
    // The menu is 190 wide, with a gap of 16 beside it.
    w: rows.w + 206,
    h: Math.max(rows.h, 400),
    grows: true,
  };
}

const isFullScreen = ({ children = {}, says = '' }: Wish): boolean =>
  'com_dialog' in children || /full-screen|dialog/i.test(says);

/** The frame around a component, if it is a window. Windows with a close button of their own have no common frame. */
function frameOf(wish: Wish): 'dialog' | 'window' | 'popup' | undefined {
  const { children = {}, says = '' } = wish;
  if ('btn_close' in children) return undefined;
  if (isFullScreen(wish)) return 'dialog';
  const isWindow = 'com_window' in children || /window|popup/i.test(says);
  if (!isWindow) return undefined;
  return numberedChildren(children).length > 8 ? 'window' : 'popup';
}

/** The XML of a component that holds what the list wishes for. */
export function draftComponent(wish: Wish): string {
  const { children = {} } = wish;
  const hasCloseButton = 'btn_close' in children;
  const { btn_close: _closeButton, ...others } = children;
  const frame = frameOf(wish);
  const { lines, w, h, grows } = draftContents({ ...wish, children: others }, false);
  // A window needs room for its title bar and borders.
  const [frameWidth, frameHeight] = frame || hasCloseButton ? [64, 120] : [0, 0];
  const width = clamp(w + frameWidth, frame ? 460 : 44, 1240);
  const height = clamp(h + frameHeight, frame ? 240 : 24, 680);
  const size = isFullScreen(wish) ? '1334 750' : `${width} ${height}`;
  const ground = hasCloseButton
    ? ['<image src="window" left="-8" top="-8" right="-8" bottom="-8"/>', '<close name="btn_close" right="8" top="8"/>']
    : [];
  const type = wish.kind === 'button' || wish.kind === 'label' ? wish.kind : undefined;
  const root = container(
    'component',
    {
      size,
      type,
      frame,
      pad: hasCloseButton ? '66 26 24 26' : undefined,
      gap: GAP,
      align: frame || hasCloseButton || grows ? undefined : 'center',
    },
    [...controllers(wish), ...ground, ...lines, ...transitions(wish)],
  );
  return `${root.join('\n')}\n`;
}

/** Prints or writes the drafts of the screens that the command names. Existing screens stay as they are. */
function main(): void {
  const {
    values,
    positionals: [file, ...wanted],
  } = parseArgs({ allowPositionals: true, options: { write: { type: 'boolean' } } });
  if (!file || !wanted.length) return console.log(HELP);
  const wishes = JSON.parse(readFileSync(file, 'utf8')) as Record<string, Wish>;
  const builtComponents = new Set<string>(
    existsSync('build/res/fg/index.json') ? JSON.parse(readFileSync('build/res/fg/index.json', 'utf8')) : [],
  );
  const names = Object.keys(wishes).filter((name) =>
    wanted.some((want) => name === want || (want.endsWith('/') && name.startsWith(want))),
  );
  if (!names.length) console.log(`the list has no ${wanted.join(', ')}`);
  for (const name of names) {
    const path = join('content/ui', `${name.replace(/\*|<.*?>/, '1')}.xml`);
    if (!values.write) console.log(`<!-- ${name} -->\n${draftComponent(wishes[name])}`);
    else if (builtComponents.has(name) || existsSync(path)) console.log(`${name} exists`);
    else {
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, draftComponent(wishes[name]));
      console.log(path);
    }
  }
}

if (process.argv[1]?.endsWith('draft.ts')) main();
