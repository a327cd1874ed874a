/// <reference types="vite/client" />
import '../../src/engine/ui/elements';
import { Callback } from '../../src/engine/Callback';
import { loader } from '../../src/engine/Loader';
import { BrowserPlatform } from '../../src/engine/platform/BrowserPlatform';
import { usePlatform } from '../../src/engine/Platform';
import { stage } from '../../src/engine/Stage';
import { UiComponent } from '../../src/engine/ui/UiComponent';
import { UiConfig } from '../../src/engine/ui/UiConfig';
import { UiList } from '../../src/engine/ui/UiList';
import { UiObject } from '../../src/engine/ui/UiObject';
import { UiPackage } from '../../src/engine/ui/UiPackage';
import { root } from '../../src/engine/ui/UiRoot';
import { openZip } from '../../src/engine/Zip';

/** Fills a component with sample data; keyed by its address. */
export type Samples = Record<string, (component: UiComponent) => void>;

const samples = Object.assign(
  {}, ...Object.values(import.meta.glob<{ samples: Samples }>('./samples/*.ts', { eager: true })).map((file) => file.samples),
) as Samples;

const load = (url: string, type?: 'buffer' | 'image' | 'font') =>
  new Promise<boolean>((resolve) => loader.load({ url, type }, Callback.of(null, resolve)));

const allComponents = async (): Promise<string[]> => (await fetch('res/fg/index.json')).json();

async function addPackage(name: string): Promise<void> {
  if (!UiPackage.get(name) && (await load(`res/fg/${name}.fui`, 'buffer'))) UiPackage.add(loader.get(`res/fg/${name}.fui`));
}

const loadPictures = (name: string) => Promise.all((UiPackage.get(name)?.atlasUrls ?? []).map((url) => load(url, 'image')));

/** Lists without sample data show a few rows all the same. */
function fillLists(component: UiComponent): void {
  for (const child of component.children) {
    if (child instanceof UiList && !child.numItems) child.numItems = 8;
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
  component.setXY(Math.round((stage.width - component.width * scale) / 2), Math.round((stage.height - component.height * scale) / 2));
  return component;
}

/** Shows every component once and gives a line for each that fails or leaves something behind. */
export async function checkAll(): Promise<string[]> {
  const problems: string[] = [];
  const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  for (const address of await allComponents()) {
    try {
      // Twice: the first time may fill pools and caches.
      for (let round = 0; round < 2; round++) {
        const before = UiObject.living;
        const component = await show(address);
        if (!component) throw new Error('it cannot be made');
        await frame();
        root.removeChildren(0, undefined, true);
        if (round && UiObject.living > before) problems.push(`${address} leaves ${UiObject.living - before} objects behind`);
      }
    } catch (error) {
      problems.push(`${address}: ${error instanceof Error ? error.message : error}`);
    }
  }
  return problems;
}

/** All components by package, with a field to search them. */
async function index(): Promise<void> {
  const groups = new Map<string, string[]>();
  for (const name of await allComponents()) groups.set(name.split('/')[0], [...(groups.get(name.split('/')[0]) ?? []), name]);
  const nav = document.createElement('nav');
  const search = Object.assign(document.createElement('input'), { placeholder: 'Search', autofocus: true });
  nav.append(search);
  for (const [pkg, names] of groups) {
    const group = document.createElement('section');
    group.append(Object.assign(document.createElement('h2'), { textContent: pkg }));
    for (const name of names) {
      group.append(Object.assign(document.createElement('a'), { href: `?show=${encodeURIComponent(name)}`, textContent: name.slice(pkg.length + 1) + (samples[name] ? ' ●' : '') }));
    }
    nav.append(group);
  }
  search.oninput = () => {
    for (const link of nav.querySelectorAll('a')) link.hidden = !link.search.toLowerCase().includes(encodeURIComponent(search.value).toLowerCase());
    for (const group of nav.querySelectorAll('section')) group.hidden = !group.querySelector('a:not([hidden])');
  };
  document.body.append(nav);
}

async function main(): Promise<void> {
  const platform = new BrowserPlatform();
  usePlatform(platform);
  await platform.start(document.getElementById('game')!);
  stage.run();
  await Promise.all(['AlegreyaSans_500Medium', 'AlegreyaSans_700Bold', 'Cinzel_700Bold'].map((name) => load(`font/${name}.ttf`, 'font')));
  await load('data/template.zip', 'buffer');
  const files = await openZip(loader.get('data/template.zip'));
  const language = JSON.parse(files.find((file) => file.name === 'Language.json')!.text()) as { data: [number, string][] };
  const texts = new Map(language.data);
  UiConfig.language = (id) => (texts.get(id) ?? `#${id}`).replaceAll('\\n', '\n');
  await Promise.all([...new Set((await allComponents()).map((item) => item.split('/')[0]))].map(addPackage));
  const address = new URLSearchParams(location.search).get('show');
  if (address) await show(address);
  else await index();
  document.body.dataset.ready = 'true';
}

void main();
