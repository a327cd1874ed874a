import { join, relative } from 'node:path';
import { SourceError } from '../../server/core/SourceError';
import { FOLDER, packageFiles, packageNames } from './packageFiles';
import { wordPicture } from './PackagePictures';
import { SKINS } from './skins';
import { type Element, readXml } from './xml';

/** What other components must know about a component or picture to show it. */
export interface Header {
  url: string;
  width: number;
  height: number;
  /** The `type` attribute of a component, such as "button" or "progress". */
  type?: string;
  grid?: [number, number, number, number];
}

/** The source of one package, as elements of its XML files. */
export interface PackageSource {
  name: string;
  id?: string;
  components: { name: string; root: Element }[];
  /** Pictures, clips, words and glyphs from package.xml. */
  pictures: Element[];
  /**
   * Whether the package is shown before package Common is loaded. Such a package contains copies of the parts of Common
   * that it uses.
   */
  isShownBeforeCommon: boolean;
}

/**
 * The sources of all UI packages. All are read before the first one is built, because the components of a package can
 * show those of any other one.
 */
export class PackageSources {
  /** By "Package/item". */
  private readonly headers = new Map<string, Header>();
  private readonly packages = new Map<string, PackageSource>();
  /** The mistakes in packages that cannot be read. */
  private readonly mistakes = new Map<string, unknown>();

  constructor() {
    for (const name of packageNames()) {
      try {
        this.read(name);
      } catch (error) {
        this.mistakes.set(name, error);
      }
    }
    for (const [name, { width, height, grid }] of Object.entries(SKINS))
      this.headers.set(`Common/${name}`, { url: `ui://Common/${name}`, width, height, grid });
  }

  isReadable(name: string): boolean {
    return !this.mistakes.has(name);
  }

  /** The source of a package. Throws if its files cannot be read. */
  get(name: string): PackageSource {
    if (!this.isReadable(name)) throw this.mistakes.get(name);
    return this.packages.get(name)!;
  }

  /**
   * Finds a component or picture by "Package/item", or by its name alone. Without a package, it belongs to the package
   * `user`, or else to Common.
   */
  find(user: string, src: string): { owner: string; item: string; header: Header } | undefined {
    const name = src.replace(/^ui:\/\//, '');
    for (const path of [name, `${user}/${name}`, `Common/${name}`]) {
      const header = this.headers.get(path);
      const [owner, item] = path.split('/');
      if (header) return { owner, item, header };
    }
    return undefined;
  }

  /** Reads all files of a package, and those of the package of which it is a copy. */
  private read(name: string): void {
    const source: PackageSource = { name, components: [], pictures: [], isShownBeforeCommon: false };
    this.packages.set(name, source);
    let oldAndNewWord: string[] = [];
    for (const path of packageFiles(name).filter((file) => file.endsWith('.xml'))) {
      const root = withWordReplaced(readXml(path), oldAndNewWord);
      if (root.tag === 'package') {
        // A copy of another package can replace a word in it, with `swap="skin_1 skin_2"`. The files of the other package
        // follow later in this loop.
        oldAndNewWord = root.attrs.swap?.split(' ') ?? [];
        this.readPackageElement(source, root);
        continue;
      }
      // A file has one component, or several inside of `<components>`.
      const fileName = relative(join(FOLDER, name), path).replace(/\.xml$/, '');
      const components = root.tag === 'components' ? root.children : [root];
      for (const component of components) this.readComponent(source, component, fileName);
    }
  }

  /** Reads package.xml: the settings of a package, and its pictures and drawn words. */
  private readPackageElement(source: PackageSource, { attrs, children: pictures }: Element): void {
    source.id = attrs.id;
    source.isShownBeforeCommon = attrs.alone === 'true';
    source.pictures = pictures;
    for (const picture of pictures) {
      const path = `${source.name}/${picture.attrs.name}`;
      // Components need the size of a picture for their layout, before it is drawn.
      this.headers.set(path, { url: `ui://${path}`, ...sizeOfPicture(picture) });
    }
  }

  /** Reads a component. Without a name of its own it is called like its file. */
  private readComponent(source: PackageSource, component: Element, fileName: string): void {
    const { attrs, file, line, tag } = component;
    if (tag !== 'component') throw new SourceError(file, line, `expected <component>, found <${tag}>`);
    const name = attrs.name ?? fileName;
    source.components.push({ name, root: component });
    const [width, height] = (attrs.size ?? '').split(/[\s,]+/).map(Number);
    const path = `${source.name}/${name}`;
    this.headers.set(path, { url: `ui://${path}`, width, height, type: attrs.type });
  }
}

/** The element with the first of two words replaced by the second one in all attributes. */
function withWordReplaced(element: Element, words: string[]): Element {
  if (!words.length) return element;
  const [from, to] = words;
  return {
    ...element,
    attrs: Object.fromEntries(Object.entries(element.attrs).map(([key, text]) => [key, text.replaceAll(from, to)])),
    children: element.children.map((child) => withWordReplaced(child, words)),
  };
}

/** The size of a picture in package.xml: "64" or "64 32". The size of a drawn word depends on its letters. */
function sizeOfPicture({ tag, attrs }: Element): { width: number; height: number } {
  if (tag === 'word') {
    const { width, height } = wordPicture(attrs.name, attrs.text ?? '', attrs);
    return { width, height };
  }
  const [width, height = width] = (attrs.size ?? '64').split(/[\s,]+/).map(Number);
  return { width, height };
}
