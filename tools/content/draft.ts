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
interface Plan {
  kind?: string;
  /** What the part is for, such as "window with goods". */
  says?: string;
  /** Name of a part that many screens share, such as "ComSlot". */
  widget?: string;
  shared?: string;
  /** Address of the component that the part shows. */
  component?: string;
  /** The address of the component that shows an entry of a list, or the plan of an entry. */
  item?: string;
  row?: Plan;
  children?: Record<string, Plan>;
  /** The meaning of each page, by controller and number of the page. */
  controllers?: Record<string, Record<string, string>>;
  transitions?: Record<string, string>;
  /** The numbers that the placeholder in the name of the part stands for, such as "1-5". */
  numbers?: string;
}

/** The draft of a part of a screen: lines of XML, and the width and height that the part needs. */
interface Draft {
  lines: string[];
  width: number;
  height: number;
  /** Whether the part takes the remaining space. */
  grows?: boolean;
}

/** Where children are placed: in the entry of a list, or all in one row. */
interface Place {
  inList?: boolean;
  inRow?: boolean;
}

type Attributes = Record<string, string | number | undefined>;
type Size = [width: number, height: number];

type KitPart = [tag: string, width: number, height: number];

/** Elements of the kit for shared components, with the size that they need. */
const PARTS: Record<string, KitPart> = {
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
/** Parts that players tap are at least as large as this in both directions. */
const LEAST_TOUCH_SIZE = 44;
const TEXT_HEIGHT = 24;
const MENU_WIDTH = 190;
/** A list that takes the remaining space can become as low as this. */
const LIST_HEIGHT = 300;
const GAP_BESIDE_MENU = 16;
const FULL_SCREEN = '1334 750';
const BACKGROUND_NAME = /(^|_)(bg|back|mask|ground)/i;
const TABS_NAME = /tab|type|page|menu/i;
/** Names of buttons for the main action of a screen. */
const MAIN_ACTION_NAME = /buy|ok|sure|use|start|get|enter|attack|challenge|confirm|reward|up$/i;
/** Attributes of a list whose entries are side by side. */
const GRID = { layout: 'flow', gap: GAP, grow: 1 };

const indent = (lines: string[]) => lines.map((line) => `  ${line}`);
const attributesText = (attributes: Attributes) =>
  Object.entries(attributes)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([name, value]) => ` ${name}="${String(value).replaceAll('&', '&amp;').replaceAll('"', '&quot;')}"`)
    .join('');

/** The lines of an element with other lines inside it. */
function container(tag: string, attributes: Attributes, inside: string[]): string[] {
  return inside.length
    ? [`<${tag}${attributesText(attributes)}>`, ...indent(inside), `</${tag}>`]
    : [`<${tag}${attributesText(attributes)}/>`];
}

/** A part that is a single element. */
const single = (tag: string, attributes: Attributes, [width, height]: Size): Draft => ({
  lines: container(tag, attributes, []),
  width,
  height,
});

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

/** Puts a number in place of the placeholder in a name: "star_2" for "star_*" or "star_<i>". */
const withNumber = (name: string, number: number): string => name.replace(/\*|<.*?>/, String(number));

/**
 * The children by name. A name with a placeholder, such as "star_*", becomes one child for each of its `numbers`, such
 * as "1-5", but at most 12 children.
 */
function numberedChildren(children: Record<string, Plan> = {}): [string, Plan][] {
  return Object.entries(children).flatMap(([name, plan]): [string, Plan][] => {
    if (!/[*<]/.test(name)) return [[name, plan]];
    const [from, to] = (plan.numbers ?? '1-3').split('-').map(Number);
    return Array.from({ length: Math.min((to || from) - from + 1, 12) }, (_, i) => [withNumber(name, from + i), plan]);
  });
}

/** The controllers (states) of a component. Without `pages` a controller has two pages. */
function controllers(plan: Plan): string[] {
  return Object.entries(plan.controllers ?? {})
    .filter(([name]) => name !== 'button')
    .map(([name, pages]) => {
      const last = Math.max(1, ...Object.keys(pages).map(Number).filter(Number.isInteger));
      return `<controller${attributesText({ name, pages: last > 1 ? ','.repeat(last) : undefined })}/>`;
    });
}

/** Simple animations as a first draft: the component appears, or pulsates if its description says that it never ends. */
function transitions(plan: Plan): string[] {
  return Object.entries(plan.transitions ?? {}).flatMap(([name, description]) => {
    const isEndless = /endless|loop|by itself/.test(description);
    const pulsate = '<key at="0" for="900" alpha="1 > 0.6"/>';
    const appear = '<key at="0" for="250" alpha="0 > 1"/>';
    return container('transition', { name: withNumber(name, 0), auto: isEndless ? '-1' : undefined }, [
      isEndless ? pulsate : appear,
    ]);
  });
}

const BUTTON_CONTROLLER = '<controller name="button"/>';

/** The picture behind a button, and the one while the button is pressed or selected. */
const buttonPictures = (usual: string, selected: string): string[] => [
  `<image src="${usual}" left="0" top="0" right="0" bottom="0" show="button:0"/>`,
  `<image src="${selected}" left="0" top="0" right="0" bottom="0" show="button:1"/>`,
];

/** Buttons that every screen has in the same form, recognised by their names. Null for all others. */
function standardButton(name: string): Draft | null {
  if (/close/i.test(name)) return single('close', { name }, [44, 44]);
  if (/help|tips$/i.test(name)) return single('help', { name }, [44, 44]);
  if (/left|right/i.test(name)) return single('arrow', { name, to: /left/i.test(name) ? 'left' : 'right' }, [44, 64]);
  return numberButton(name);
}

/** A button that changes a number: by ten, such as "btn_add_ten" and "btn_min10", or by one, such as "btn_add". */
function numberButton(name: string): Draft | null {
  const isPlus = /add|plus/i.test(name);
  const changesByTen = /ten|10/.test(name);
  if (changesByTen)
    return single('button', { name, title: isPlus ? '+10' : '-10', kind: 'plain', size: 'small' }, [88, 44]);
  const changesByOne = /_(add|plus|reduce|less|lessen|min|minus)$/i.test(name);
  if (changesByOne) return single('part', { name, src: isPlus ? 'btn_plus' : 'btn_minus' }, [44, 44]);
  return null;
}

/** Whether a button contains more than a title and an icon. */
function needsOwnComponent({ children = {}, controllers: states = {} }: Plan): boolean {
  return (
    Object.keys(children).some((child) => child !== 'title' && child !== 'icon') ||
    Object.keys(states).some((controller) => controller !== 'button')
  );
}

/** Drafts the XML of a button with this name. `plan` lists what the button must contain. */
function button(name: string, plan: Plan): Draft {
  const standard = standardButton(name);
  if (standard) return standard;
  if (needsOwnComponent(plan)) return draftInnerComponent(name, { ...plan, kind: 'button' });
  const title = caption(name);
  const width = Math.max(128, title.length * 12 + 48);
  // The button is golden if it has no kind.
  const isMainAction = MAIN_ACTION_NAME.test(name);
  return single('button', { name, title, kind: isMainAction ? undefined : 'blue' }, [width, 50]);
}

/** The type of a component. Checkboxes and radio buttons are buttons with a mode. */
function typeAttributes(kind?: string): Attributes {
  if (kind === 'check' || kind === 'radio') return { type: 'button', mode: kind };
  return kind === 'button' || kind === 'label' ? { type: kind } : {};
}

/** Components that take the remaining space can become as narrow as this. */
const WIDTH_OF_GROWING = 420;

/** Drafts the XML of a component inside the screen: `<com>` with all children that `plan` lists. */
function draftInnerComponent(name: string, plan: Plan): Draft {
  const type = typeAttributes(plan.kind);
  const isLabel = type.type === 'label';
  const isButton = type.type === 'button';
  const contents = draftContents(plan, { inRow: isLabel });
  const { grows: takesFreeWidth } = contents;
  const width = Math.max(contents.width, LEAST_TOUCH_SIZE);
  const height = Math.max(contents.height, isLabel ? TEXT_HEIGHT : LEAST_TOUCH_SIZE);
  const attributes = {
    name,
    ...type,
    ...sizeAttributes(width, height, takesFreeWidth),
    dir: isLabel ? 'row' : undefined,
    gap: GAP,
    align: takesFreeWidth ? undefined : 'center',
    justify: isButton ? 'center' : undefined,
  };
  const background = isButton ? [BUTTON_CONTROLLER, ...buttonPictures('plain', 'plain_on')] : [];
  const inside = [...controllers(plan), ...background, ...contents.lines, ...transitions(plan)];
  return { lines: container('com', attributes, inside), width, height, grows: takesFreeWidth };
}

/** A component that takes the remaining space has only a least width. */
const sizeAttributes = (width: number, height: number, grows?: boolean): Attributes =>
  grows ? { grow: 1, minw: Math.min(width, WIDTH_OF_GROWING) } : { size: `${width} ${height}` };

/**
 * Drafts the XML of a menu: a list at the side of the screen, whose selected entry decides what the rest of the screen
 * shows. `entry` lists what each entry contains. An entry shows its title, and the other children beside it.
 */
function menu(name: string, entry: Plan): Draft {
  const otherChildren = numberedChildren(entry.children)
    .filter(([child]) => child !== 'title')
    .flatMap(([child, plan]) => draftChild(child, plan, { inRow: true }).lines);
  const item = container(
    'item',
    { type: 'button', mode: 'radio', press: 'none', size: '* 50', dir: 'row', pad: '0 14', gap: 10 },
    [
      BUTTON_CONTROLLER,
      ...controllers(entry),
      ...buttonPictures('tab_off', 'tab_on'),
      ...otherChildren,
      '<text name="title" font="bold" grow="1"><look on="button:1" color="dark"/></text>',
    ],
  );
  return {
    lines: container('list', { name, w: MENU_WIDTH, gap: 8, select: 'single', stretch: 'true' }, item),
    width: MENU_WIDTH,
    height: LIST_HEIGHT,
  };
}

/** Whether the entries of a list are so simple that they can be small tiles side by side, instead of wide rows. */
function fitsIntoTile(children: [string, Plan][]): boolean {
  const texts = children.filter(([, { kind }]) => kind === 'text');
  const isLarge = ({ kind = '', widget, shared }: Plan) =>
    ['list', 'component', 'button', 'progress'].includes(kind) && !PARTS[widget ?? shared ?? ''];
  return children.length <= 4 && texts.length <= 2 && !children.some(([, child]) => isLarge(child));
}

/** The element of the kit that shows each entry of a list, such as "slot" for items. Undefined if there is none. */
function sharedEntryOf({ row, item }: Plan): string | undefined {
  const isUnplannedSlot = !numberedChildren(row?.children).length && item?.includes('Slot');
  if (isUnplannedSlot) return 'slot';
  const [sharedPart] = PARTS[row?.widget ?? row?.shared ?? ''] ?? [];
  return sharedPart;
}

/** Drafts the XML of a list. Entries that are neither items nor heroes become tiles or rows. */
function list(name: string, plan: Plan): Draft {
  const sharedEntry = sharedEntryOf(plan);
  if (sharedEntry === 'slot') return listOf('Common/Com_Slot_Default', name, [420, 110]);
  if (sharedEntry === 'hero') return listOf('Common/hero_card', name, [460, 300]);
  const entry = plan.row ?? {};
  return fitsIntoTile(numberedChildren(entry.children)) ? tileList(name, entry) : rowList(name, entry);
}

/** A list whose entries are a shared component. */
const listOf = (item: string, name: string, size: Size): Draft => ({
  ...single('list', { name, ...GRID, item }, size),
  grows: true,
});

/** A list whose entries are small tiles side by side. */
function tileList(name: string, entry: Plan): Draft {
  const contents = draftContents(entry, { inList: true });
  const width = Math.max(contents.width + 20, 120);
  const height = Math.max(contents.height + 20, 48);
  const item = listItem(entry, { size: `${width} ${height}`, pad: '10', gap: 6, align: 'center' }, contents);
  return { lines: container('list', { name, ...GRID }, item), width: 460, height: 300, grows: true };
}

/** A list whose entries are rows as wide as the list. */
function rowList(name: string, entry: Plan): Draft {
  const contents = draftContents(entry, { inList: true, inRow: true });
  const height = Math.max(contents.height + 16, 48);
  const item = listItem(entry, { size: `* ${height}`, dir: 'row', pad: '8 14', gap: 14, align: 'center' }, contents);
  return {
    lines: container('list', { name, gap: 8, grow: 1, stretch: 'true' }, item),
    width: Math.max(contents.width + 40, 420),
    height: 300,
    grows: true,
  };
}

const listItem = (entry: Plan, attributes: Attributes, contents: Draft): string[] =>
  container('item', { type: 'button', press: 'none', ...attributes }, [
    BUTTON_CONTROLLER,
    ...controllers(entry),
    ...buttonPictures('row', 'row_on'),
    ...contents.lines,
    ...transitions(entry),
  ]);

/** A text. In a row it takes the space that is left. */
function text(name: string, { kind }: Plan, { inRow }: Place): Draft {
  const isTitle = name === 'title' || /name$/i.test(name);
  const look = { font: isTitle ? 'bold' : undefined, color: isTitle ? undefined : 'dim' };
  const size = inRow ? { grow: 1 } : { w: 150, align: 'center' };
  return single(kind!, { name, ...look, ...size }, [150, TEXT_HEIGHT]);
}

const input = (name: string, _plan: Plan, { inRow }: Place): Draft => ({
  lines: container('row', { skin: 'well', h: 44, pad: '0 12', grow: inRow ? 1 : undefined }, [
    `<input${attributesText({ name, grow: 1, valign: 'middle', h: 40 })}/>`,
  ]),
  width: 220,
  height: 44,
});

function image(name: string): Draft {
  const { emblem } = chooseEmblem('Icon', caption(name) || name, caption(name));
  return single('icon', { name, icon: emblem, size: 32 }, [32, 32]);
}

/**
 * The functions that draft a child, by the kind of the child. Children of other kinds become a price or a component.
 */
const DRAFT_BY_KIND: Record<string, ((name: string, plan: Plan, place: Place) => Draft) | undefined> = {
  text,
  rich: text,
  button,
  check: (name) => single('check', { name, title: caption(name) }, [150, 44]),
  radio: (name) => single('tab', { name, title: caption(name), w: 130 }, [130, 44]),
  input,
  progress: (name) => single('bar', { name, w: 200, max: 100, value: 60 }, [200, 16]),
  slider: (name) => single('slider', { name, w: 300, max: 100 }, [300, 44]),
  combo: (name) => single('combo', { name }, [200, 44]),
  list,
  tree: list,
  loader: (name) => single('loader', { name, w: 48, h: 48 }, [48, 48]),
  image,
  clip: (name) => single('clip', { name, src: 'Common/ani_side', w: 64, h: 64 }, [64, 64]),
  graph: (name) => single('graph', { name, w: 2, h: 2 }, [2, 2]),
  group: (name) => single('row', { name }, [2, 2]),
};

function isPrice(name: string, { kind, children }: Plan): boolean {
  if (!children) return /price|cost|money|need/i.test(name);
  return kind === 'label' && Object.keys(children).sort().join() === 'icon,title';
}

/** The element of the kit that shows a child, if its plan or its name says that the child is a shared component. */
function kitPartOf(name: string, { widget = '', shared = '', component = '', children }: Plan) {
  const isSlot = component.includes('Com_Slot') || (/slot/i.test(name) && !children);
  return PARTS[widget] ?? PARTS[shared] ?? (isSlot ? PARTS.slot : undefined);
}

/** Drafts the XML of one child of a screen: as a shared component if there is one for it, else by its kind. */
function draftChild(name: string, plan: Plan, place: Place): Draft {
  const kitPart = kitPartOf(name, plan);
  if (kitPart) return draftKitPart(name, kitPart);
  const draftByKind = DRAFT_BY_KIND[plan.kind ?? ''];
  if (draftByKind) return draftByKind(name, plan, place);
  if (isPrice(name, plan)) return draftKitPart(name, PARTS.PriceLabel);
  // A component without planned children shows at least a text.
  const children = plan.children ?? { title: { kind: 'text' } };
  return draftInnerComponent(name, { ...plan, children });
}

const draftKitPart = (name: string, [tag, ...size]: KitPart): Draft => single(tag, { name }, size);

/** Whether the child is a list of names that select what the rest of the screen shows. */
const isMenu = (name: string, { kind, row }: Plan) =>
  kind === 'list' && TABS_NAME.test(name) && !!row?.children?.title && Object.keys(row.children).length <= 3;

const isBackground = (name: string, { kind = '' }: Plan) =>
  ['loader', 'image', 'graph'].includes(kind) && BACKGROUND_NAME.test(name);

const isFrame = (name: string, { widget }: Plan) => /^com_(window|dialog)$/.test(name) || widget === 'Frame';

/** A row of the draft, which holds children of the same kind. */
type Band = 'tabs' | 'texts' | 'things' | 'lists' | 'buttons';

/** The children of a component, sorted by their place in the draft. */
interface Sorted {
  /** Backgrounds, which lie below everything else. */
  backgrounds: string[];
  menus: Draft[];
  /** Amounts of resources, shown at the upper edge of the screen. */
  resources: string[];
  /** All other children. The order of the bands is that on the screen, from top to bottom. */
  bands: Record<Band, Draft[]>;
}

function background(name: string, { kind }: Plan, inList?: boolean): string {
  const edges = { left: 0, top: 0, right: 0, bottom: 0 };
  return kind === 'loader'
    ? `<loader${attributesText({ name, fit: 'stretch', ...edges })}/>`
    : `<image${attributesText({ name, src: inList ? 'well' : 'panel', ...edges })}/>`;
}

function bandOf(kind: string, { grows }: Draft): Band {
  if (kind === 'radio') return 'tabs';
  if (grows) return 'lists';
  if (kind === 'text' || kind === 'rich') return 'texts';
  return ['button', 'check', 'input', 'slider'].includes(kind) ? 'buttons' : 'things';
}

/** The bands of a component without children, in their order on the screen from top to bottom. */
function emptyBands(inList?: boolean): Sorted['bands'] {
  // Entries of lists begin with their pictures.
  return inList
    ? { things: [], texts: [], tabs: [], lists: [], buttons: [] }
    : { tabs: [], texts: [], things: [], lists: [], buttons: [] };
}

/** Drafts the XML of all children that `plan` lists, and sorts them into the parts of the screen, see `Sorted`. */
function sortChildren(plan: Plan, place: Place): Sorted {
  const { inList } = place;
  const sorted: Sorted = { backgrounds: [], menus: [], resources: [], bands: emptyBands(inList) };
  const children = numberedChildren(plan.children);
  // A list that is alone has nothing beside it that a menu could select.
  const canHaveMenu = !inList && children.length > 1;
  for (const [name, child] of children) {
    // The attribute `frame` of the component adds the frame.
    if (isFrame(name, child)) continue;
    if (isBackground(name, child)) sorted.backgrounds.push(background(name, child, inList));
    else if (canHaveMenu && isMenu(name, child)) sorted.menus.push(menu(name, child.row!));
    else {
      const draft = draftChild(name, child, place);
      const isResource = child.widget === 'ResShow';
      if (isResource) sorted.resources.push(...draft.lines);
      else sorted.bands[bandOf(child.kind ?? '', draft)].push(draft);
    }
  }
  return sorted;
}

/** Arranges all children in a single row. */
function inOneRow({ things, texts, lists, buttons, tabs }: Sorted['bands']): Draft {
  const blocks = [...things, ...texts, ...lists, ...buttons, ...tabs];
  return {
    lines: blocks.flatMap(({ lines }) => lines),
    width: blocks.reduce((sum, { width }) => sum + width + 14, 0),
    height: Math.max(TEXT_HEIGHT, ...blocks.map(({ height }) => height)),
    grows: lists.length > 0,
  };
}

/** Length of several parts with the gaps between them. */
const lengthWithGaps = (lengths: number[]): number => lengths.reduce((sum, length) => sum + length + GAP, -GAP);

/** Size of a band. One that is too wide for a row wraps into several `rows`. */
function measureBand(blocks: Draft[]): { width: number; height: number; rows: number } {
  const widthInOneRow = lengthWithGaps(blocks.map(({ width }) => width));
  const rows = Math.ceil(widthInOneRow / WIDEST_ROW);
  const rowHeight = Math.max(...blocks.map(({ height }) => height));
  return {
    width: Math.min(widthInOneRow, WIDEST_ROW),
    height: rowHeight * rows + GAP * (rows - 1),
    rows,
  };
}

function linesOfBand(band: Band, blocks: Draft[], inList?: boolean): string[] {
  const lines = blocks.flatMap((block) => block.lines);
  const needsNoRow = blocks.length === 1 && (band === 'lists' || inList);
  if (needsNoRow) return lines;
  if (band === 'lists') return container('row', { gap: GAP, grow: 1, align: 'stretch' }, lines);
  const justify = band === 'tabs' ? undefined : 'center';
  const wraps = measureBand(blocks).rows > 1;
  return container('row', { gap: GAP, justify, wrap: wraps ? 'true' : undefined }, lines);
}

/** Arranges the children in rows from top to bottom: one row of texts, one of buttons, and so on, see `Band`. */
function inRows(bands: Sorted['bands'], inList?: boolean): Draft {
  const usedBands = (Object.entries(bands) as [Band, Draft[]][]).filter(([, children]) => children.length);
  const sizes = usedBands.map(([, children]) => measureBand(children));
  return {
    lines: usedBands.flatMap(([band, children]) => linesOfBand(band, children, inList)),
    width: Math.max(0, ...sizes.map(({ width }) => width)),
    height: Math.max(0, lengthWithGaps(sizes.map(({ height }) => height))),
    // The band has everything that takes the remaining space.
    grows: bands.lists.length > 0,
  };
}

/** Puts the menus at the left side of all other children. */
function besideMenus(menus: Draft[], others: Draft): Draft {
  const column = container('column', { grow: 1, gap: GAP }, others.lines);
  const inside = [...menus.flatMap(({ lines }) => lines), ...column];
  return {
    lines: container('row', { grow: 1, gap: GAP_BESIDE_MENU, align: 'stretch' }, inside),
    width: MENU_WIDTH + GAP_BESIDE_MENU + others.width,
    height: Math.max(others.height, 400),
    grows: true,
  };
}

/** Arranges menus and bands: all in one row with `inRow`, else with a row for each band. */
function arrange({ menus, bands }: Sorted, { inRow, inList }: Place): Draft {
  if (inRow) return inOneRow(bands);
  const rows = inRows(bands, inList);
  if (menus.length) return besideMenus(menus, rows);
  return { ...rows, width: Math.max(rows.width, LEAST_TOUCH_SIZE), height: Math.max(rows.height, TEXT_HEIGHT) };
}

/** Drafts everything inside a component. */
function draftContents(plan: Plan, place: Place): Draft {
  const sorted = sortChildren(plan, place);
  const { backgrounds, resources } = sorted;
  const resourceBar = resources.length
    ? container('row', { unframed: 'true', right: 90, top: 12, gap: 14 }, resources)
    : [];
  const arranged = arrange(sorted, place);
  return { ...arranged, lines: [...backgrounds, ...resourceBar, ...arranged.lines] };
}

const isFullScreen = ({ children = {}, says = '' }: Plan): boolean =>
  'com_dialog' in children || /full-screen|dialog/i.test(says);

/** The frame around a component, if it is a window. Windows with a close button of their own have no common frame. */
function frameOf(plan: Plan): 'dialog' | 'window' | 'popup' | undefined {
  const { children = {}, says = '' } = plan;
  if ('btn_close' in children) return undefined;
  if (isFullScreen(plan)) return 'dialog';
  const isWindow = 'com_window' in children || /window|popup/i.test(says);
  if (!isWindow) return undefined;
  return numberedChildren(children).length > 8 ? 'window' : 'popup';
}

/** "width height" of a component with these contents. A window also needs room for its title bar and borders. */
function sizeFor({ width, height }: Draft, { isWindow, hasFrame }: { isWindow: boolean; hasFrame: boolean }): string {
  const [borders, titleBar] = isWindow ? [64, 120] : [0, 0];
  const [leastWidth, leastHeight] = hasFrame ? [460, 240] : [LEAST_TOUCH_SIZE, TEXT_HEIGHT];
  return `${clamp(width + borders, leastWidth, 1240)} ${clamp(height + titleBar, leastHeight, 680)}`;
}

/** Leaves room for the close button at the top. */
const PADDING_BELOW_CLOSE_BUTTON = '66 26 24 26';
/** Background and close button of a window without a common frame. */
const WINDOW_WITH_CLOSE_BUTTON = [
  '<image src="window" left="-8" top="-8" right="-8" bottom="-8"/>',
  '<close name="btn_close" right="8" top="8"/>',
];

/** Drafts the XML of a screen, with all that its plan lists. */
export function draftComponent(plan: Plan): string {
  // The close button is drafted together with the background of its window.
  const { btn_close: closeButton, ...children } = plan.children ?? {};
  const hasCloseButton = closeButton !== undefined;
  const contents = draftContents({ ...plan, children }, {});
  const frame = frameOf(plan);
  const hasFrame = !!frame;
  // A window with a close button of its own has no common frame.
  const isWindow = hasFrame || hasCloseButton;
  const isCentred = !isWindow && !contents.grows;
  const attributes = {
    size: isFullScreen(plan) ? FULL_SCREEN : sizeFor(contents, { isWindow, hasFrame }),
    type: plan.kind === 'button' || plan.kind === 'label' ? plan.kind : undefined,
    frame,
    pad: hasCloseButton ? PADDING_BELOW_CLOSE_BUTTON : undefined,
    gap: GAP,
    align: isCentred ? 'center' : undefined,
  };
  const background = hasCloseButton ? WINDOW_WITH_CLOSE_BUTTON : [];
  const inside = [...controllers(plan), ...background, ...contents.lines, ...transitions(plan)];
  return `${container('component', attributes, inside).join('\n')}\n`;
}

/** Prints or writes the drafts of the screens that the command names. Existing screens stay as they are. */
function main(): void {
  const {
    values,
    positionals: [file, ...wanted],
  } = parseArgs({ allowPositionals: true, options: { write: { type: 'boolean' } } });
  if (!file || !wanted.length) return console.log(HELP);
  const plans = JSON.parse(readFileSync(file, 'utf8')) as Record<string, Plan>;
  const builtComponents = new Set<string>(
    existsSync('build/res/fg/index.json') ? JSON.parse(readFileSync('build/res/fg/index.json', 'utf8')) : [],
  );
  const names = Object.keys(plans).filter((name) =>
    wanted.some((want) => name === want || (want.endsWith('/') && name.startsWith(want))),
  );
  if (!names.length) console.log(`the list has no ${wanted.join(', ')}`);
  for (const name of names) {
    const path = join('content/ui', `${withNumber(name, 1)}.xml`);
    if (!values.write) console.log(`<!-- ${name} -->\n${draftComponent(plans[name])}`);
    else if (builtComponents.has(name) || existsSync(path)) console.log(`${name} exists`);
    else {
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, draftComponent(plans[name]));
      console.log(path);
    }
  }
}

if (process.argv[1]?.endsWith('draft.ts')) main();
