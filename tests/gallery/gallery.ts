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
import { UiPackage } from '../../src/engine/ui/UiPackage';
import { root } from '../../src/engine/ui/UiRoot';
import { openZip } from '../../src/engine/Zip';

/** Fills a component with sample data; keyed by its address. */
export type Samples = Record<string, (component: UiComponent) => void>;

const load = (url: string, type?: 'buffer' | 'image' | 'font') =>
  new Promise<boolean>((resolve) => loader.load({ url, type }, Callback.of(null, resolve)));

async function addPackage(name: string): Promise<UiPackage | null> {
  if (UiPackage.get(name)) return UiPackage.get(name);
  if (!(await load(`res/fg/${name}.fui`, 'buffer'))) return null;
  const pkg = UiPackage.add(loader.get(`res/fg/${name}.fui`));
  await Promise.all((pkg?.atlasUrls ?? []).map((url) => load(url, 'image')));
  return pkg;
}

/** Lists without sample data show a few rows all the same. */
function fillLists(component: UiComponent): void {
  for (const child of component.children) {
    if (child instanceof UiList && !child.numItems) child.numItems = 8;
    if (child instanceof UiComponent) fillLists(child);
  }
}

async function show(address: string): Promise<void> {
  const [pkg] = address.split('/');
  for (const name of new Set(['Common', ...((await (await fetch('res/fg/index.json')).json()) as string[]).map((item) => item.split('/')[0]), pkg])) await addPackage(name);
  const component = UiPackage.createByUrl(`ui://${address}`) as UiComponent | null;
  if (!component) return;
  root.addChild(component);
  const samples = Object.assign({}, ...Object.values(import.meta.glob<{ samples: Samples }>('./samples/*.ts', { eager: true })).map((file) => file.samples)) as Samples;
  samples[address]?.(component);
  fillLists(component);
  const wide = component.width >= 1300;
  if (wide) component.setSize(stage.width, stage.height);
  const scale = wide ? 1 : Math.min(1, stage.width / (component.width + 40), stage.height / (component.height + 40));
  component.setScale(scale, scale);
  component.setXY(Math.round((stage.width - component.width * scale) / 2), Math.round((stage.height - component.height * scale) / 2));
}

function index(): void {
  const list = document.createElement('nav');
  void fetch('res/fg/index.json').then((answer) => answer.json()).then((names: string[]) => {
    list.innerHTML = names.map((name) => `<a href="?show=${encodeURIComponent(name)}">${name}</a>`).join('');
    document.body.append(list);
  });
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
  const address = new URLSearchParams(location.search).get('show');
  if (address) await show(address);
  else index();
  document.body.dataset.ready = 'true';
}

void main();
