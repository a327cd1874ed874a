import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import type { ItemData, PackageFile, SpriteData } from '../../src/engine/ui/PackageFormat';
import { readWords, translate, translateCell } from '../../server/core/translation';
import { ATLAS_SCALE, type Drawing, packAtlas } from './atlas';
import { CLIPS } from './clips';
import { ComponentBuilder } from './component';
import { type ShapeOf, type Surroundings } from './elements';
import { hasSign, sign } from './signs';
import { isHiddenOrBackup } from './files';
import { FACES, familyFor, textWidth } from './fonts';
import { color } from './palette';
import { readJson } from '../../server/core/readJson';
import { SKINS } from './skins';
import { SourceError } from '../../server/core/SourceError';
import { type Element, readXml } from './xml';

const FOLDER = 'content/ui';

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
   * Whether the package is shown before package Common is loaded. It then contains copies of the parts of Common that
   * it uses.
   */
  alone: boolean;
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

export function packageFiles(name: string): string[] {
  const folder = join(FOLDER, name);
  const files = readdirSync(folder)
    .filter((file) => !isHiddenOrBackup(file))
    .sort()
    .map((file) => join(folder, file));
  const [, model] = files.some((path) => path === join(folder, 'package.xml'))
    ? (/<package[^>]* like="(\w+)"/.exec(readFileSync(join(folder, 'package.xml'), 'utf8')) ?? [])
    : [];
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

/** The sources of all packages. A package can use the components of others. */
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

  async build(name: string): Promise<BuiltPackage> {
    if (this.broken.has(name)) throw this.broken.get(name);
    const source = this.sources.get(name)!;
    const icons = new Map<string, { icon: string; tone: string; size: number }>();
    const uses = new Set<string>();
    const common = this.sources.get('Common')!;
    /** Items of Common that are built into this package. */
    const taken = new Set<string>(name === 'Common' ? Object.keys(SKINS) : []);
    const surroundings: Surroundings = {
      pkg: name,
      find: (src) => {
        const plain = src.replace(/^ui:\/\//, '');
        const found = [plain, `${name}/${plain}`, `Common/${plain}`].find((path) => this.headers.has(path));
        if (!found) return null;
        const [owner, item] = found.split('/');
        uses.add(owner);
        const header = this.headers.get(found)!;
        if (!source.alone || owner !== 'Common') return header;
        taken.add(item);
        return { ...header, url: `ui://${name}/${item}` };
      },
      icon: (icon, tone, size) => {
        if (!hasSign(icon)) return null;
        const key = `i_${icon.replace(/\W+/g, '-')}_${tone}`;
        const existing = icons.get(key);
        if (existing) existing.size = Math.max(existing.size, size);
        else icons.set(key, { icon, tone, size });
        return key;
      },
      language: (id) => this.language.get(id),
    };
    const builder = new ComponentBuilder(surroundings);
    for (const { name: component, root } of source.components) builder.build(root, component);
    // Building a part can add further parts to `taken`. This loop reaches them too.
    for (const item of source.alone ? taken : []) {
      const part = common.components.find((component) => component.name === item);
      if (part) builder.build(part.root, item);
    }

    const drawings: Drawing[] = [];
    const items: ItemData[] = [];
    const whenPacked: ((sprites: Map<string, SpriteData>) => void)[] = [];
    const addImage = (drawing: Drawing, more: Partial<ItemData> = {}) => {
      drawings.push(drawing);
      whenPacked.push((sprites) =>
        items.push({
          kind: 'image',
          name: drawing.name,
          width: drawing.width,
          height: drawing.height,
          sprite: sprites.get(drawing.name)!,
          ...more,
        } as ItemData),
      );
    };
    for (const [key, skin] of Object.entries(SKINS))
      if (taken.has(key))
        addImage({ name: key, width: skin.width, height: skin.height, body: skin.svg }, { grid: skin.grid } as never);
    for (const [key, { icon, tone, size }] of icons)
      addImage({ name: key, width: size, height: size, body: sign(icon, tone), viewBox: '0 0 512 512' });
    const extras = source.alone ? common.extras.filter((extra) => taken.has(extra.attrs.name)) : [];
    for (const extra of [...source.extras, ...extras]) this.addExtra(extra, addImage, drawings, whenPacked, items);

    const { pages, sprites } = drawings.length
      ? await packAtlas(drawings)
      : { pages: [], sprites: new Map<string, SpriteData>() };
    for (const finish of whenPacked) finish(sprites);
    items.push(...builder.built.map(({ data }) => data));
    const names = new Set<string>();
    for (const item of items) {
      if (names.has(item.name))
        throw new SourceError(join(FOLDER, name), 1, `two things of this package are called "${item.name}"`);
      names.add(item.name);
    }
    return {
      file: { format: 1, name, id: source.id, atlases: pages.length, scale: ATLAS_SCALE, items },
      pages,
      shapes: new Map(builder.built.map(({ data, shape }) => [data.name, shape])),
      uses,
    };
  }

  private read(name: string): void {
    const source: Source = { name, components: [], extras: [], alone: false };
    this.sources.set(name, source);
    let swap: string[] = [];
    for (const path of packageFiles(name)) {
      if (!path.endsWith('.xml')) continue;
      const sourceRoot = readXml(path);
      const root = swap.length ? withWordReplaced(sourceRoot, swap) : sourceRoot;
      if (root.tag === 'package') {
        swap = root.attrs.swap?.split(' ') ?? [];
        source.id = root.attrs.id;
        source.alone = root.attrs.alone === 'true';
        source.extras = root.children;
        for (const extra of root.children) {
          const { name: item, text = '' } = extra.attrs;
          const [size, tall = size] = (extra.attrs.size ?? '64').split(/[\s,]+/).map(Number);
          const { width, height } =
            extra.tag === 'word' ? wordPicture(item, text, extra.attrs) : { width: size, height: tall };
          this.headers.set(`${name}/${item}`, { url: `ui://${name}/${item}`, width, height });
        }
        continue;
      }
      const file = relative(join(FOLDER, name), path).replace(/\.xml$/, '');
      const roots = root.tag === 'components' ? root.children : [root];
      for (const component of roots) {
        if (component.tag !== 'component')
          throw new SourceError(component.file, component.line, `expected <component>, found <${component.tag}>`);
        const componentName = component.attrs.name ?? file;
        source.components.push({ name: componentName, root: component });
        const [width, height] = (component.attrs.size ?? '').split(/[\s,]+/).map(Number);
        this.headers.set(`${name}/${componentName}`, {
          url: `ui://${name}/${componentName}`,
          width,
          height,
          type: component.attrs.type,
        });
      }
    }
  }

  /**
   * Adds an element of package.xml to the package:
   * `<image name icon tone size/>`, `<image name svg="file.svg" size color/>`, `<image name fill="top bottom" size
   * corner/>`, `<clip name kind size/>`,
   * `<word name text size color stroke/>`, or `<glyphs name chars size color stroke/>` with one picture for each
   * character.
   */
  private addExtra(
    element: Element,
    addImage: (drawing: Drawing, more?: Partial<ItemData>) => void,
    drawings: Drawing[],
    whenPacked: ((sprites: Map<string, SpriteData>) => void)[],
    items: ItemData[],
  ): void {
    const { name, icon, tone = 'gold', svg, kind, id, skin } = element.attrs;
    const [width, height = width] = (element.attrs.size ?? '64').split(/[\s,]+/).map(Number);
    if (element.tag === 'clip') {
      const clip = CLIPS[kind];
      if (!clip) throw new SourceError(element.file, element.line, `there is no clip of kind "${kind}"`);
      for (let i = 0; i < clip.frames; i++)
        drawings.push({
          name: `${name}#${i}`,
          width,
          height,
          body: clip.draw(i / clip.frames),
          viewBox: '0 0 100 100',
          density: element.attrs.density ? Number(element.attrs.density) : undefined,
        });
      whenPacked.push((sprites) =>
        items.push({
          kind: 'clip',
          name,
          id,
          width,
          height,
          interval: clip.interval,
          frames: Array.from({ length: clip.frames }, (_, i) => ({ sprite: sprites.get(`${name}#${i}`)! })),
        }),
      );
      return;
    }
    if (element.tag === 'word' || element.tag === 'glyphs') {
      const { text = '', chars = '' } = element.attrs;
      if (element.tag === 'word') addImage(wordPicture(name, text, element.attrs), { id });
      else for (const character of chars) addImage(wordPicture(`${name}_${character}`, character, element.attrs));
    } else if (element.attrs.fill) {
      addImage({ name, width, height, body: fillBody(width, height, element.attrs) }, { id });
    } else if (svg) {
      const path = join(element.file, '..', svg);
      if (!existsSync(path)) throw new SourceError(element.file, element.line, `there is no file ${svg}`);
      const body = readFileSync(path, 'utf8')
        .replace(/^[\s\S]*?<svg[^>]*>|<\/svg>\s*$/g, '')
        .replaceAll('currentColor', color(element.attrs.color ?? 'text'));
      addImage({ name, width, height, body }, { id });
    } else if (skin) {
      const drawn = SKINS[skin];
      if (!drawn) throw new SourceError(element.file, element.line, `there is no ground "${skin}"`);
      addImage({ name, width: drawn.width, height: drawn.height, body: drawn.svg }, { id, grid: drawn.grid } as never);
    } else {
      if (!hasSign(icon)) throw new SourceError(element.file, element.line, `there is no emblem "${icon}"`);
      addImage({ name, width, height, body: sign(icon, tone), viewBox: '0 0 512 512' }, { id });
    }
  }
}

const gradient = (colors: string): string => {
  const [top, bottom = top] = colors.split(' ').map(color);
  return `<defs><linearGradient id="l" x2="0" y2="1"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>`;
};

const fillBody = (width: number, height: number, { fill, corner = '0' }: Record<string, string>): string =>
  `${gradient(fill)}<rect width="${width}" height="${height}" rx="${corner}" fill="url(#l)"/>`;

/** Draws a text as a picture, for numbers and words that change too often to be laid out as text. */
function wordPicture(name: string, english: string, attrs: Record<string, string>): Drawing {
  const text = translate(english);
  const size = Number(attrs.size);
  const font = attrs.font ?? 'title';
  const edge = Number(attrs.edge ?? 4);
  const width = textWidth(text, size, FACES[font]) + edge * 2;
  const height = Math.round(size * 1.1) + edge * 2;
  const shape = `<text x="${edge}" y="${edge + size * 0.86}" font-size="${size}" ${familyFor(font, text)}`;
  return {
    name,
    width,
    height,
    body: `${gradient(attrs.color)}${shape} fill="none" stroke="${color(attrs.stroke ?? 'ink')}" stroke-width="${edge * 1.5}" stroke-linejoin="round">${text}</text>${shape} fill="url(#l)">${text}</text>`,
  };
}

export function readLanguage(): Map<number, string> {
  const path = 'content/tables/Language.json';
  if (!existsSync(path)) return new Map();
  const table = readJson<{ data: [number, string][] }>(path);
  const translate = translateCell(readWords(), 'LANGUAGE');
  return new Map(table.data.map(([id, text]) => [id, translate(text, String(id)).replaceAll('\\n', '\n')]));
}
