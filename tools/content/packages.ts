import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import type { ItemData, PackageFile } from '../../src/engine/ui/PackageFormat';
import { readWords, translateCell } from '../../server/core/translation';
import { ATLAS_SCALE } from './atlas';
import { ComponentBuilder } from './component';
import { type ShapeOf, type Surroundings } from './elements';
import { hasSign, sign } from './signs';
import { isHiddenOrBackup } from './files';
import { PackagePictures, wordPicture } from './PackagePictures';
import { readJson } from '../../server/core/readJson';
import { SKINS } from './skins';
import { SourceError } from '../../server/core/SourceError';
import { type Element, readXml } from './xml';

const FOLDER = 'content/ui';

/** What other components need to know about a component or picture in order to use it. */
interface Header {
  url: string;
  width: number;
  height: number;
  type?: string;
  grid?: [number, number, number, number];
}

interface Source {
  name: string;
  components: { name: string; root: Element }[];
  /** Pictures, clips, words and glyphs from the package's package.xml. */
  extras: Element[];
  id?: string;
  /**
   * Whether the package is shown before package Common is loaded. Such a package contains copies of the parts of Common
   * that it uses.
   */
  isShownBeforeCommon: boolean;
}

/** What the components of a UI package use. */
interface UsedItems {
  packages: Set<string>;
  /** Pictures of emblems by their name in the package. */
  icons: Map<string, { icon: string; tone: string; size: number }>;
  /** Names of the items of Common that are built into this package. */
  commonItems: Set<string>;
}

interface BuiltPackage {
  file: PackageFile;
  pages: Buffer[];
  shapes: Map<string, ShapeOf>;
  /** Packages whose components this one uses. When one of them changes, this package is built again too. */
  uses: Set<string>;
}

export function packageNames(): string[] {
  return readdirSync(FOLDER, { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map((entry) => entry.name)
    .sort();
}

/**
 * The source files of a UI package. `<package like="Other">` makes a package a copy of another one, so the files of the
 * other one belong to it too.
 */
export function packageFiles(name: string): string[] {
  const folder = join(FOLDER, name);
  const files = readdirSync(folder)
    .filter((file) => !isHiddenOrBackup(file))
    .sort()
    .map((file) => join(folder, file));
  const header = join(folder, 'package.xml');
  if (!files.includes(header)) return files;
  const [, model] = /<package[^>]* like="(\w+)"/.exec(readFileSync(header, 'utf8')) ?? [];
  return model ? [...files, ...packageFiles(model).filter((path) => !path.endsWith('package.xml'))] : files;
}

/**
 * The element with the first of two words replaced by the second one in all attributes. A package.xml asks for this with
 * `swap="skin_1 skin_2"`. Without words, the element stays as it is.
 */
function withWordReplaced(element: Element, words: string[]): Element {
  if (!words.length) return element;
  const [from, to] = words;
  return {
    ...element,
    attrs: Object.fromEntries(Object.entries(element.attrs).map(([key, text]) => [key, text.replaceAll(from, to)])),
    children: element.children.map((child) => withWordReplaced(child, words)),
  };
}

/** The sources of all UI packages, which are the folders of content/ui. A package can use the components of others. */
export class PackageSources {
  private readonly headers = new Map<string, Header>();
  private readonly sources = new Map<string, Source>();
  private readonly broken = new Map<string, unknown>();
  private readonly language: Map<number, string>;

  constructor() {
    this.language = readLanguage();
    for (const name of packageNames()) {
      try {
        this.read(name);
      } catch (error) {
        this.broken.set(name, error);
      }
    }
    for (const [name, skin] of Object.entries(SKINS)) {
      this.headers.set(`Common/${name}`, {
        url: `ui://Common/${name}`,
        width: skin.width,
        height: skin.height,
        grid: skin.grid,
      });
    }
  }

  /** The `type` attribute of a component, such as "button" or "progress". */
  typeOf(name: string): string | undefined {
    return this.headers.get(name)?.type;
  }

  isReadable(name: string): boolean {
    return !this.broken.has(name);
  }

  /** Builds a package: its components and the pictures that they show. Throws if its files cannot be read. */
  async build(name: string): Promise<BuiltPackage> {
    if (this.broken.has(name)) throw this.broken.get(name);
    const source = this.sources.get(name)!;
    const { components, used } = this.buildComponents(source);
    const { pages, items } = await this.picturesOf(source, used).pack();
    items.push(...components.map(({ data }) => data));
    needDifferentNames(name, items);
    return {
      file: { format: 1, name, id: source.id, atlases: pages.length, scale: ATLAS_SCALE, items },
      pages,
      shapes: new Map(components.map(({ data, shape }) => [data.name, shape])),
      uses: used.packages,
    };
  }

  /** Builds the components of a package. Returns them together with the items that they show. */
  private buildComponents(source: Source): { components: ComponentBuilder['built']; used: UsedItems } {
    // Common always contains all frames, since other packages show them.
    const commonItems = new Set(source.name === 'Common' ? Object.keys(SKINS) : []);
    // While the components are built, `surroundingsOf` adds all items for which they ask.
    const used: UsedItems = { packages: new Set(), icons: new Map(), commonItems };
    const builder = new ComponentBuilder(this.surroundingsOf(source, used));
    for (const { name, root } of source.components) builder.build(root, name);
    if (source.isShownBeforeCommon) this.copyFromCommon(builder, used);
    return { components: builder.built, used };
  }

  /** A package that is shown before Common is loaded contains copies of the components of Common that it uses. */
  private copyFromCommon(builder: ComponentBuilder, used: UsedItems): void {
    const common = this.sources.get('Common')!;
    // A copy may use further items. Building it adds them to `commonItems`, and this loop then reaches them too.
    for (const item of used.commonItems) {
      const component = common.components.find(({ name }) => name === item);
      if (component) builder.build(component.root, item);
    }
  }

  /** Gives `ComponentBuilder` data about other components, icons and texts, and notes in `used` what it asks for. */
  private surroundingsOf(source: Source, used: UsedItems): Surroundings {
    return {
      pkg: source.name,
      find: (src) => this.useItem(source, used, src),
      icon: (icon, tone, size) => useIcon(used, icon, tone, size),
      language: (id) => this.language.get(id),
    };
  }

  /**
   * Looks up a component or picture that a package shows, and notes it in `used`. A package that is shown before Common is
   * loaded uses its own copies of the items of Common.
   */
  private useItem({ name, isShownBeforeCommon }: Source, used: UsedItems, src: string): Header | null {
    const path = this.findPath(name, src);
    if (!path) return null;
    const [owner, item] = path.split('/');
    used.packages.add(owner);
    const header = this.headers.get(path)!;
    const needsCopy = isShownBeforeCommon && owner === 'Common';
    if (!needsCopy) return header;
    // `copyFromCommon` makes the copy.
    used.commonItems.add(item);
    const urlOfCopy = `ui://${name}/${item}`;
    return { ...header, url: urlOfCopy };
  }

  /** The path "Package/item" of an item. A name without a package belongs to the package `user`, or else to Common. */
  private findPath(user: string, src: string): string | undefined {
    const name = src.replace(/^ui:\/\//, '');
    return [name, `${user}/${name}`, `Common/${name}`].find((path) => this.headers.has(path));
  }

  /** The pictures of a package: the frames and emblems that its components use, and those of its package.xml. */
  private picturesOf(source: Source, used: UsedItems): PackagePictures {
    const pictures = new PackagePictures();
    addFrames(pictures, used);
    addEmblems(pictures, used);
    for (const extra of source.extras) pictures.addElement(extra);
    if (source.isShownBeforeCommon) for (const extra of this.copiedExtras(used)) pictures.addElement(extra);
    return pictures;
  }

  /** The pictures from package.xml of Common that a package needs before Common is loaded. */
  private copiedExtras({ commonItems }: UsedItems): Element[] {
    return this.sources.get('Common')!.extras.filter(({ attrs }) => commonItems.has(attrs.name));
  }

  /** Reads all files of a package, and those of the package of which it is a copy. */
  private read(name: string): void {
    const source: Source = { name, components: [], extras: [], isShownBeforeCommon: false };
    this.sources.set(name, source);
    let oldAndNewWord: string[] = [];
    for (const path of packageFiles(name).filter((file) => file.endsWith('.xml'))) {
      const root = withWordReplaced(readXml(path), oldAndNewWord);
      if (root.tag === 'package') {
        // A copy of another package can replace a word in it, with `swap="skin_1 skin_2"`. The files of the other package
        // follow later in this loop.
        oldAndNewWord = root.attrs.swap?.split(' ') ?? [];
        this.readPackageElement(source, root);
      } else this.readComponents(source, root, path);
    }
  }

  /** Reads a file with one component, or with several inside of `<components>`. */
  private readComponents(source: Source, root: Element, path: string): void {
    const fileName = relative(join(FOLDER, source.name), path).replace(/\.xml$/, '');
    const components = root.tag === 'components' ? root.children : [root];
    for (const component of components) this.readComponent(source, component, fileName);
  }

  /** Reads package.xml: the settings of a package, and its pictures and drawn words. */
  private readPackageElement(source: Source, { attrs, children: pictures }: Element): void {
    source.id = attrs.id;
    source.isShownBeforeCommon = attrs.alone === 'true';
    source.extras = pictures;
    for (const picture of pictures) {
      const path = `${source.name}/${picture.attrs.name}`;
      // Components find the picture by this path. Their layout needs its size before it is drawn.
      this.headers.set(path, { url: `ui://${path}`, ...sizeOfExtra(picture) });
    }
  }

  /** Notes a component for the build. Without a name of its own it is called like its file. */
  private readComponent(source: Source, component: Element, fileName: string): void {
    const { attrs, file, line, tag } = component;
    if (tag !== 'component') throw new SourceError(file, line, `expected <component>, found <${tag}>`);
    const name = attrs.name ?? fileName;
    source.components.push({ name, root: component });
    const [width, height] = (attrs.size ?? '').split(/[\s,]+/).map(Number);
    this.headers.set(`${source.name}/${name}`, {
      url: `ui://${source.name}/${name}`,
      width,
      height,
      type: attrs.type,
    });
  }
}

/** Notes that a package shows an emblem, and returns the name of its picture. Null when there is no such emblem. */
function useIcon({ icons }: UsedItems, icon: string, tone: string, size: number): string | null {
  if (!hasSign(icon)) return null;
  const name = `i_${icon.replace(/\W+/g, '-')}_${tone}`;
  // Elements of different sizes share one picture, which has the largest size.
  const existing = icons.get(name);
  if (existing) existing.size = Math.max(existing.size, size);
  else icons.set(name, { icon, tone, size });
  return name;
}

function addFrames(pictures: PackagePictures, { commonItems }: UsedItems): void {
  for (const [name, { width, height, svg, grid, density }] of Object.entries(SKINS))
    if (commonItems.has(name)) pictures.addImage({ name, width, height, density, body: svg }, { grid });
}

function addEmblems(pictures: PackagePictures, { icons }: UsedItems): void {
  for (const [name, { icon, tone, size }] of icons) pictures.addImage(sign(icon, tone, name, size));
}

/** The size of a picture in package.xml: "64" or "64 32". The size of a drawn word depends on its letters. */
function sizeOfExtra({ tag, attrs }: Element): { width: number; height: number } {
  if (tag === 'word') {
    const { width, height } = wordPicture(attrs.name, attrs.text ?? '', attrs);
    return { width, height };
  }
  const [width, height = width] = (attrs.size ?? '64').split(/[\s,]+/).map(Number);
  return { width, height };
}

function needDifferentNames(name: string, items: ItemData[]): void {
  const names = new Set<string>();
  for (const item of items) {
    if (names.has(item.name))
      throw new SourceError(join(FOLDER, name), 1, `two things of this package are called "${item.name}"`);
    names.add(item.name);
  }
}

export function readLanguage(): Map<number, string> {
  const path = 'content/tables/Language.json';
  if (!existsSync(path)) return new Map();
  const table = readJson<{ data: [number, string][] }>(path);
  const translate = translateCell(readWords(), 'LANGUAGE');
  return new Map(table.data.map(([id, text]) => [id, translate(text, String(id)).replaceAll('\\n', '\n')]));
}
