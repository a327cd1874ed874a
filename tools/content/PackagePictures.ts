import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ImageData, ItemData, SpriteData } from '../../src/engine/ui/PackageFormat';
import { translate } from '../../server/core/translation';
import { SourceError } from '../../server/core/SourceError';
import { type Drawing, packAtlas } from './atlas';
import { CLIPS } from './clips';
import { FACES, familyFor, textWidth } from './fonts';
import { color } from './palette';
import { hasSign, sign } from './signs';
import { SKINS } from './skins';
import type { Element } from './xml';

/**
 * The pictures and clips (short frame animations) of one UI package. `pack` joins them into a few large pictures (the
 * pages of an atlas) and so completes their data.
 */
export class PackagePictures {
  private readonly drawings: Drawing[] = [];
  private readonly itemBuilders: ((sprites: Map<string, SpriteData>) => ItemData)[] = [];

  /** Adds a picture. `more` holds further data of the package item, such as its id. */
  addImage(drawing: Drawing, more: Partial<ImageData> = {}): void {
    this.drawings.push(drawing);
    // `sprites` holds the places of all drawings in the atlas, which are known only after `pack` has arranged them.
    this.itemBuilders.push((sprites) => ({
      kind: 'image',
      name: drawing.name,
      width: drawing.width,
      height: drawing.height,
      sprite: sprites.get(drawing.name)!,
      ...more,
    }));
  }

  /**
   * Adds an element of package.xml to the package:
   * - `<image name icon tone size/>`: an emblem
   * - `<image name svg="file.svg" size color/>`
   * - `<image name fill="top bottom" size corner/>`: a rectangle
   * - `<clip name kind size/>`: a short frame animation; `kind` is its name in `CLIPS`
   * - `<word name text size color stroke/>`
   * - `<glyphs name chars size color stroke/>`: one picture for each character
   */
  addElement(element: Element): void {
    const { attrs, tag } = element;
    const { name, text = '', chars = '' } = attrs;
    const [width, height = width] = (attrs.size ?? '64').split(/[\s,]+/).map(Number);
    if (tag === 'clip') this.addClip(element, width, height);
    else if (tag === 'word') this.addImage(wordPicture(name, text, attrs), { id: attrs.id });
    else if (tag === 'glyphs')
      for (const character of chars) this.addImage(wordPicture(`${name}_${character}`, character, attrs));
    else this.addImageElement(element, width, height);
  }

  /** Adds an `<image>`. Its attributes decide what is drawn: a rectangle, a file, a frame of `SKINS` or an emblem. */
  private addImageElement({ attrs, file, line }: Element, width: number, height: number): void {
    const { name, icon, tone = 'gold', svg, id, skin } = attrs;
    if (attrs.fill) {
      this.addImage({ name, width, height, body: fillBody(width, height, attrs) }, { id });
    } else if (svg) {
      const path = join(file, '..', svg);
      if (!existsSync(path)) throw new SourceError(file, line, `there is no file ${svg}`);
      this.addImage({ name, width, height, body: svgContent(path, color(attrs.color ?? 'text')) }, { id });
    } else if (skin) {
      const frame = SKINS[skin];
      if (!frame) throw new SourceError(file, line, `there is no ground "${skin}"`);
      const drawing = { name, width: frame.width, height: frame.height, density: frame.density, body: frame.svg };
      this.addImage(drawing, { id, grid: frame.grid });
    } else {
      if (!hasSign(icon)) throw new SourceError(file, line, `there is no emblem "${icon}"`);
      this.addImage(sign(icon, tone, name, width, height), { id });
    }
  }

  /** Adds a short frame animation. Each frame becomes a picture of its own in the atlas, such as "ani_coin#3". */
  private addClip(element: Element, width: number, height: number): void {
    const { name, kind, id, density } = element.attrs;
    const clip = CLIPS[kind];
    if (!clip) throw new SourceError(element.file, element.line, `there is no clip of kind "${kind}"`);
    const frames = Array.from({ length: clip.frames }, (_, i) => `${name}#${i}`);
    frames.forEach((frame, i) =>
      this.drawings.push({
        name: frame,
        width,
        height,
        body: clip.draw(i / clip.frames),
        viewBox: '0 0 100 100',
        density: density ? Number(density) : undefined,
      }),
    );
    // `sprites` holds the places of all drawings in the atlas, which are known only after `pack` has arranged them.
    this.itemBuilders.push((sprites) => ({
      kind: 'clip',
      name,
      id,
      width,
      height,
      interval: clip.interval,
      frames: frames.map((frame) => ({ sprite: sprites.get(frame)! })),
    }));
  }

  /** Draws everything. Returns the pages of the atlas, and the items with their places on the pages. */
  async pack(): Promise<{ pages: Buffer[]; items: ItemData[] }> {
    if (!this.drawings.length) return { pages: [], items: [] };
    const { pages, sprites } = await packAtlas(this.drawings);
    return { pages, items: this.itemBuilders.map((item) => item(sprites)) };
  }
}

const gradient = (colors: string): string => {
  const [top, bottom = top] = colors.split(' ').map(color);
  return `<defs><linearGradient id="l" x2="0" y2="1"><stop offset="0" stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>`;
};

const fillBody = (width: number, height: number, { fill, corner = '0' }: Record<string, string>): string =>
  `${gradient(fill)}<rect width="${width}" height="${height}" rx="${corner}" fill="url(#l)"/>`;

/** The content of the `<svg>` element in a file, drawn in the given colour. */
function svgContent(path: string, drawnColor: string): string {
  return readFileSync(path, 'utf8')
    .replace(/^[\s\S]*?<svg[^>]*>|<\/svg>\s*$/g, '')
    .replaceAll('currentColor', drawnColor);
}

/** Draws a text as a picture, for numbers and words that change too often to be laid out as text. */
export function wordPicture(name: string, english: string, attrs: Record<string, string>): Drawing {
  const text = translate(english);
  const size = Number(attrs.size);
  const font = attrs.font ?? 'title';
  const edge = Number(attrs.edge ?? 4);
  const width = textWidth(text, size, FACES[font]) + edge * 2;
  const height = Math.round(size * 1.1) + edge * 2;
  const shape = `<text x="${edge}" y="${edge + size * 0.86}" font-size="${size}" ${familyFor(font, text)}`;
  const outline = `${shape} fill="none" stroke="${color(attrs.stroke ?? 'ink')}" stroke-width="${edge * 1.5}" stroke-linejoin="round">${text}</text>`;
  // `gradient` defines the colours "l".
  const letters = `${shape} fill="url(#l)">${text}</text>`;
  return {
    name,
    width,
    height,
    body: `${gradient(attrs.color)}${outline}${letters}`,
  };
}
