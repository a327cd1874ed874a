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
  alone: boolean;
}

/** What the components of a UI package use. */
interface UsedItems {
  packages: Set<string>;
  /** Pictures of emblems by their name in the package. */
  icons: Map<string, { icon: string; tone: string; size: number }>;
  /** Items of Common that are built into this package. */
  ofCommon: Set<string>;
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
 * A copy of the element with one word replaced by another in all attributes. A package.xml asks for this with
 * `swap="skin_1 skin_2"`.
 */
function withWordReplaced(element: Element, [from, to]: string[]): Element {
  return {
    ...element,
    attrs: Object.fromEntries(Object.entries(element.attrs).map(([key, text]) => [key, text.replaceAll(from, to)])),
    children: element.children.map((child) => withWordReplaced(child, [from, to])),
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
    const used: UsedItems = {
      packages: new Set(),
      icons: new Map(),
      ofCommon: new Set(name === 'Common' ? Object.keys(SKINS) : []),
    };
    const components = this.buildComponents(source, used);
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

  /** Builds the components of a package, and the parts of Common if it contains copies of them (`alone`). */
  private buildComponents(source: Source, used: UsedItems): ComponentBuilder['built'] {
    const builder = new ComponentBuilder(this.surroundingsOf(source, used));
    for (const { name, root } of source.components) builder.build(root, name);
    if (!source.alone) return builder.built;
    // Building a component can add further components to `ofCommon`. This loop also reaches the added ones.
    for (const item of used.ofCommon) {
      const component = this.sources.get('Common')!.components.find(({ name }) => name === item);
      if (component) builder.build(component.root, item);
    }
    return builder.built;
  }

  /**
   * Gives `ComponentBuilder` the data about other components, icons and texts. Notes in `used` what the package uses.
   */
  private surroundingsOf({ name, alone }: Source, { packages, icons, ofCommon }: UsedItems): Surroundings {
    return {
      pkg: name,
      // A name without a package is looked up in this package first, then in Common.
      find: (src) => {
        const plain = src.replace(/^ui:\/\//, '');
        const found = [plain, `${name}/${plain}`, `Common/${plain}`].find((path) => this.headers.has(path));
        if (!found) return null;
        const [owner, item] = found.split('/');
        packages.add(owner);
        const header = this.headers.get(found)!;
        if (!alone || owner !== 'Common') return header;
        // This package is shown before Common is loaded, so it gets its own copy of the item.
        ofCommon.add(item);
        return { ...header, url: `ui://${name}/${item}` };
      },
      icon: (icon, tone, size) => {
        if (!hasSign(icon)) return null;
        const key = `i_${icon.replace(/\W+/g, '-')}_${tone}`;
        // Elements of different sizes share one picture, which has the largest size.
        const existing = icons.get(key);
        if (existing) existing.size = Math.max(existing.size, size);
        else icons.set(key, { icon, tone, size });
        return key;
      },
      language: (id) => this.language.get(id),
    };
  }

  /** The pictures of a package: the frames and emblems that its components use, and those of its package.xml. */
  private picturesOf(source: Source, { icons, ofCommon }: UsedItems): PackagePictures {
    const pictures = new PackagePictures();
    for (const [key, { width, height, svg, grid }] of Object.entries(SKINS))
      if (ofCommon.has(key)) pictures.addImage({ name: key, width, height, body: svg }, { grid } as never);
    for (const [key, { icon, tone, size }] of icons)
      pictures.addImage({ name: key, width: size, height: size, body: sign(icon, tone), viewBox: '0 0 512 512' });
    for (const extra of source.extras) pictures.addElement(extra);
    // Copies of the pictures in Common, for a package that is shown before Common is loaded.
    if (source.alone)
      for (const extra of this.sources.get('Common')!.extras)
        if (ofCommon.has(extra.attrs.name)) pictures.addElement(extra);
    return pictures;
  }

  /** Reads all files of a package. */
  private read(name: string): void {
    const source: Source = { name, components: [], extras: [], alone: false };
    this.sources.set(name, source);
    // "skin_1 skin_2": replaces the first word by the second in the files that this package shares with its model.
    let swap: string[] = [];
    for (const path of packageFiles(name)) {
      if (!path.endsWith('.xml')) continue;
      const sourceRoot = readXml(path);
      const root = swap.length ? withWordReplaced(sourceRoot, swap) : sourceRoot;
      if (root.tag === 'package') {
        swap = root.attrs.swap?.split(' ') ?? [];
        this.readPackageElement(source, root);
        continue;
      }
      const fileName = relative(join(FOLDER, name), path).replace(/\.xml$/, '');
      const components = root.tag === 'components' ? root.children : [root];
      for (const component of components) this.readComponent(source, component, fileName);
    }
  }

  /** Reads package.xml: the settings of a package, and its pictures. */
  private readPackageElement(source: Source, { attrs, children }: Element): void {
    source.id = attrs.id;
    source.alone = attrs.alone === 'true';
    source.extras = children;
    for (const extra of children) {
      const { name: item, text = '' } = extra.attrs;
      const [firstSize, secondSize = firstSize] = (extra.attrs.size ?? '64').split(/[\s,]+/).map(Number);
      // The size of a word depends on its letters.
      const { width, height } =
        extra.tag === 'word' ? wordPicture(item, text, extra.attrs) : { width: firstSize, height: secondSize };
      this.headers.set(`${source.name}/${item}`, { url: `ui://${source.name}/${item}`, width, height });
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
