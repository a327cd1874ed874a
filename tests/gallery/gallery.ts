/// <reference types="vite/client" />
import '../../src/engine/ui/elements';
import { Callback } from '../../src/engine/Callback';
import { loader } from '../../src/engine/Loader';
import { BrowserPlatform } from '../../src/engine/platform/BrowserPlatform';
import { usePlatform } from '../../src/engine/Platform';
import { redraw } from '../../src/engine/redraw';
import { stage } from '../../src/engine/Stage';
import { UiComponent, type UiOf } from '../../src/engine/ui/UiComponent';
import { UiConfig } from '../../src/engine/ui/UiConfig';
import { UiList } from '../../src/engine/ui/UiList';
import { UiObject } from '../../src/engine/ui/UiObject';
import { UiInput } from '../../src/engine/ui/UiInput';
import { UiPackage } from '../../src/engine/ui/UiPackage';
import type { ComponentName } from '../../src/engine/ui/UiShapes';
import { UiText } from '../../src/engine/ui/UiText';
import { root } from '../../src/engine/ui/UiRoot';
import { openZip } from '../../src/engine/Zip';
import type { PanelName } from './panels';

/** Functions that fill a component with sample data, by the component's address ("Package/component"). */
export type Samples = { [K in ComponentName]?: (component: UiOf<K>) => void };

const samples = Object.assign(
  {},
  ...Object.values(import.meta.glob<{ samples: Samples }>('./samples/*.ts', { eager: true })).map(
    (file) => file.samples,
  ),
) as Record<string, ((component: UiComponent) => void) | undefined>;

const load = (url: string, type?: 'buffer' | 'image' | 'font') =>
  new Promise<boolean>((resolve) => loader.load({ url, type }, Callback.of(null, resolve)));

const allComponents = async (): Promise<string[]> => (await fetch('res/fg/index.json')).json();

async function addPackage(name: string): Promise<void> {
  if (!UiPackage.get(name) && (await load(`res/fg/${name}.fui`, 'buffer')))
    UiPackage.add(loader.get(`res/fg/${name}.fui`));
}

/** Components use parts of other UI packages (folders of content/ui), so all packages are loaded. */
const addPackages = async () =>
  Promise.all([...new Set((await allComponents()).map((item) => item.split('/')[0]))].map(addPackage));

const loadPictures = (name: string) =>
  Promise.all((UiPackage.get(name)?.atlasUrls ?? []).map((url) => load(url, 'image')));

/** Gives rows to lists and texts to text fields that have no sample data. */
function fillLists(component: UiComponent): void {
  for (const child of component.children) {
    if (child instanceof UiList && !child.numItems) child.numItems = 8;
    if (child instanceof UiText && !(child instanceof UiInput) && !child.text && child.name)
      child.text = child.name.replace(/^\w+?_/, '');
    if (child instanceof UiComponent) fillLists(child);
  }
}

export async function show(address: string): Promise<UiComponent | null> {
  await Promise.all(['Common', address.split('/')[0]].map(loadPictures));
  const component = UiPackage.createByUrl(`ui://${address}`) as UiComponent | null;
  if (!component) return null;
  root.addChild(component);
  samples[address]?.(component);
  fillLists(component);
  const wide = component.width >= 1300;
  if (wide) component.setSize(stage.width, stage.height);
  const scale = wide ? 1 : Math.min(1, stage.width / (component.width + 40), stage.height / (component.height + 40));
  component.setScale(scale, scale);
  component.setXY(
    Math.round((stage.width - component.width * scale) / 2),
    Math.round((stage.height - component.height * scale) / 2),
  );
  return component;
}

const FRAME = 1000 / 60;

/** Smallest readable text size, in units of the game's drawing area. A small phone shows half as many pixels. */
const SMALLEST_TEXT = 20;

/** Texts that are too small to read on a phone, because they or their parents are scaled down. */
function tinyTexts(component: UiComponent, scale = 1): string[] {
  return component.children
    .filter((child) => child.shown)
    .flatMap((child) => {
      const size = scale * Math.min(Math.abs(child.scaleX), Math.abs(child.scaleY));
      if (child instanceof UiComponent) return tinyTexts(child, size).map((path) => `${child.name}/${path}`);
      const isTiny = child instanceof UiText && child.text && child.fontSize * size < SMALLEST_TEXT - 0.5;
      return isTiny ? [`${child.name} is ${(child.fontSize * size).toFixed()} high`] : [];
    });
}

/**
 * Shows every component. Returns one line for each that fails, has texts too small to read or leaves objects behind.
 */
export async function checkAll(): Promise<string[]> {
  const problems: string[] = [];
  await addPackages();
  for (const address of await allComponents()) {
    try {
      // Each component is shown twice. The first time may fill pools and caches, so only the second time must leave no
      // objects behind.
      for (let round = 0; round < 2; round++) {
        const before = UiObject.living;
        const component = await show(address);
        if (!component) throw new Error('it cannot be made');
        if (!round) {
          stage.frame(FRAME);
          problems.push(...new Set(tinyTexts(component).map((text) => `${address}: ${text}`)));
        }
        root.removeChildren(0, undefined, true);
        if (round && UiObject.living > before)
          problems.push(`${address} leaves ${UiObject.living - before} objects behind`);
      }
    } catch (error) {
      problems.push(`${address}: ${error instanceof Error ? error.message : error}`);
    }
  }
  return problems;
}

/** Only panels need the code of the game. Components can be shown even while that code has an error. */
const loadPanels = () => import('./panels');

interface Entry {
  text: string;
  link: string;
  sample: boolean;
}

/** Lists all panels, and all components by package, with a search field. */
async function showIndex(): Promise<void> {
  const groups = new Map<string, Entry[]>();
  try {
    const { startGame, panelNames, hasSample } = await loadPanels();
    await startGame();
    groups.set(
      'Panels',
      panelNames().map((name) => ({ text: name, link: `?panel=${name}`, sample: hasSample(name) })),
    );
    root.removeChildren();
  } catch (error) {
    console.error('the panels cannot be listed', error);
  }
  for (const name of await allComponents()) {
    const [pkg, text] = name.split('/');
    if (!groups.has(pkg)) groups.set(pkg, []);
    groups.get(pkg)!.push({ text, link: `?show=${encodeURIComponent(name)}`, sample: !!samples[name] });
  }
  const nav = document.createElement('nav');
  const search = Object.assign(document.createElement('input'), { placeholder: 'Search', autofocus: true });
  const purpose =
    'Every panel and component of the game, to look at while you change its screen. ● marks those with sample data.';
  nav.append(search, Object.assign(document.createElement('p'), { textContent: purpose }));
  for (const [title, entries] of groups) {
    const group = document.createElement('section');
    group.append(Object.assign(document.createElement('h2'), { textContent: title }));
    for (const { text, link, sample } of entries)
      group.append(
        Object.assign(document.createElement('a'), { href: link, textContent: text + (sample ? ' ●' : '') }),
      );
    nav.append(group);
  }
  search.oninput = () => {
    for (const link of nav.querySelectorAll('a'))
      link.hidden = !link.search.toLowerCase().includes(encodeURIComponent(search.value).toLowerCase());
    for (const group of nav.querySelectorAll('section')) group.hidden = !group.querySelector('a:not([hidden])');
  };
  document.body.append(nav);
}

/**
 * Writes on the page why it is empty. Also marks the page as failed, so that `npm run shot` prints the reason instead of
 * saving an empty picture.
 */
function explain(reason: string): void {
  document.body.dataset.failure = reason;
  document.body.append(Object.assign(document.createElement('aside'), { textContent: reason }));
}

/** Smallest difference between two colours that is seen: the sum of the differences in red, green and blue. */
const VISIBLE_DIFFERENCE = 24;
/** Pictures and animations may appear some time after a panel has opened. */
const MAX_APPEARANCE_MS = 3000;

/** Whether the screen has the same colour everywhere. */
function isScreenEmpty(platform: BrowserPlatform): boolean {
  redraw.needed = true;
  platform.render(stage.root);
  // The browser may clear the canvas after this task, so its picture is copied now.
  const canvas = platform.canvas!;
  const copy = Object.assign(document.createElement('canvas'), { width: canvas.width, height: canvas.height });
  const context = copy.getContext('2d', { willReadFrequently: true })!;
  context.drawImage(canvas, 0, 0);
  const { data } = context.getImageData(0, 0, copy.width, copy.height);
  for (let i = 0; i < data.length; i += 4) {
    const difference = Math.abs(data[i] - data[0]) + Math.abs(data[i + 1] - data[1]) + Math.abs(data[i + 2] - data[2]);
    if (difference >= VISIBLE_DIFFERENCE) return false;
  }
  return true;
}

/** Waits until the screen shows something. Returns false if it stays empty. */
async function appears(platform: BrowserPlatform): Promise<boolean> {
  // Tests that need no picture turn off the drawing.
  if (!stage.drawing) return true;
  const end = performance.now() + MAX_APPEARANCE_MS;
  do {
    await new Promise(requestAnimationFrame);
    if (!isScreenEmpty(platform)) return true;
  } while (performance.now() < end);
  return false;
}

async function main(): Promise<void> {
  const platform = new BrowserPlatform();
  usePlatform(platform);
  await platform.start(document.getElementById('game')!);
  stage.run();
  await Promise.all(
    ['AlegreyaSans_500Medium', 'AlegreyaSans_700Bold', 'Cinzel_700Bold'].map((name) =>
      load(`font/${name}.woff2`, 'font'),
    ),
  );
  await load('data/template.zip', 'buffer');
  const files = await openZip(loader.get('data/template.zip'));
  const language = JSON.parse(files.find((file) => file.name === 'Language.json')!.text()) as {
    data: [number | string, string][];
  };
  const texts = new Map(language.data);
  UiConfig.language = (id) => (texts.get(id) ?? (typeof id === 'number' ? `#${id}` : '')).replaceAll('\\n', '\n');
  const wanted = new URLSearchParams(location.search);
  if (wanted.has('panel')) {
    const { startGame, showPanel, panelNames } = await loadPanels();
    await startGame();
    const name = wanted.get('panel')!;
    if (!panelNames().includes(name as PanelName)) explain(`There is no panel ${name}.`);
    else if (!(await showPanel(name as PanelName)) || !(await appears(platform)))
      explain(
        `${name} has nothing to show without a running game. If sample data is enough, add it in tests/gallery/panels.`,
      );
  } else if (wanted.has('show')) {
    await addPackages();
    const address = wanted.get('show')!;
    if (!(await show(address))) explain(`There is no component ${address}.`);
    else if (!(await appears(platform)))
      explain(`${address} stays empty until the game fills it. Sample data for it belongs in tests/gallery/samples.`);
  } else {
    await showIndex();
  }
  document.body.dataset.ready = 'true';
}

void main();
