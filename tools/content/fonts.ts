import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { compress } from 'woff2-encoder';
import { facesFor } from '../../src/engine/ui/faces';
import { writeWhole } from './files';

/** Folder of the fonts that draw and measure texts during the build and in tests. Players load smaller files. */
const FOLDER = '.cache/font';

/** Font files by the name of the face. */
const FONTS: Record<string, string> = {
  AlegreyaSans_500Medium: '@expo-google-fonts/alegreya-sans/500Medium/AlegreyaSans_500Medium.ttf',
  AlegreyaSans_700Bold: '@expo-google-fonts/alegreya-sans/700Bold/AlegreyaSans_700Bold.ttf',
  Cinzel_700Bold: '@expo-google-fonts/cinzel/700Bold/Cinzel_700Bold.ttf',
};

/** Font faces by the names that screens use for them. */
export const FACES: Record<string, string> = {
  text: 'AlegreyaSans_500Medium',
  bold: 'AlegreyaSans_700Bold',
  title: 'Cinzel_700Bold',
};

/** Used only for pictures with Chinese text. Players never load this font. */
const CHINESE_FONT = '@expo-google-fonts/zcool-xiaowei/400Regular/ZCOOLXiaoWei_400Regular.ttf';
const CHINESE = /\p{Script=Han}/u;
/** Scripts that none of our fonts contains. */
const OTHER_SCRIPTS = /[\u0530-\u1cff\u2e80-\uffff]/;

/** The fonts of `FACES` as attributes of an SVG text. */
export const FAMILIES: Record<string, string> = {
  text: 'font-family="Alegreya Sans Medium" font-weight="500"',
  bold: 'font-family="Alegreya Sans" font-weight="700"',
  title: 'font-family="Cinzel" font-weight="700"',
};

/** The font attributes for an SVG text. The whole text gets one font, so that no word mixes two. */
export const familyFor = (font: string, text: string): string =>
  CHINESE.test(text)
    ? 'font-family="ZCOOL XiaoWei"'
    : FAMILIES[facesFor(FACES[font], text).startsWith(FACES[font]) ? font : 'bold'];

/** The first and the last digit as characters. */
const [ZERO, NINE] = [0x30, 0x39];
/** How many glyphs after its default digits Alegreya Sans has those that are as high as capitals and equally wide. */
const GLYPHS_TO_HIGH_DIGITS = 30;

/**
 * Lets the characters 0 to 9 of Alegreya Sans show the digits that are as high as capitals and equally wide. The font's
 * default digits suit running text: in "Lv. 1" the digit looks like an "I". Other programs choose the digits by a setting
 * of the text, which a browser's canvas ignores.
 */
function withHighDigits(font: Buffer): Buffer {
  const changed = Buffer.from(font);
  const tableCount = font.readUInt16BE(4);
  const tables = Array.from({ length: tableCount }, (_, i) => 12 + 16 * i);
  const characters = font.readUInt32BE(tables.find((at) => font.toString('latin1', at, at + 4) === 'cmap')! + 8);
  const mapCount = font.readUInt16BE(characters + 2);
  // Several platforms may share a map.
  const maps = new Set(
    Array.from({ length: mapCount }, (_, i) => characters + font.readUInt32BE(characters + 8 + 8 * i)),
  );
  for (const map of maps) {
    // A map lists ranges of characters: all last characters, a gap of two bytes, all first characters, and then for each
    // range what must be added to a character to get its glyph.
    const size = font.readUInt16BE(map + 6);
    const ranges = Array.from({ length: size / 2 }, (_, i) => map + 14 + 2 * i);
    const digits = ranges.find(
      (last) => font.readUInt16BE(last) === NINE && font.readUInt16BE(last + size + 2) === ZERO,
    );
    if (!digits)
      throw new Error('Alegreya Sans has a new character map: correct withHighDigits in tools/content/fonts.ts');
    const toGlyph = digits + 2 * size + 2;
    changed.writeUInt16BE(font.readUInt16BE(toGlyph) + GLYPHS_TO_HIGH_DIGITS, toGlyph);
  }
  return changed;
}

/** The font files for the build, by the name of the face. Written when they are first needed. */
function fontPaths(): Record<string, string> {
  return Object.fromEntries(
    Object.entries(FONTS).map(([name, file]) => {
      const target = join(FOLDER, `${name}.ttf`);
      if (!existsSync(target)) {
        const font = readFileSync(join('node_modules', file));
        writeWhole(target, name.startsWith('Alegreya') ? withHighDigits(font) : font);
      }
      return [name, target];
    }),
  );
}

/** The fonts that an SVG needs. Texts in other scripts also use the fonts of this machine. */
export function fontsOf(drawing: string): { loadSystemFonts: boolean; fontFiles: string[] } {
  if (!drawing.includes('<text')) return { loadSystemFonts: false, fontFiles: [] };
  const isOther = OTHER_SCRIPTS.test(drawing);
  const more = isOther ? [join('node_modules', CHINESE_FONT)] : [];
  return { loadSystemFonts: isOther, fontFiles: [...Object.values(fontPaths()), ...more] };
}

/** The licence text of each font family. */
export function fontLicences(): string[] {
  const packages = new Set(Object.values(FONTS).map((file) => join('node_modules', file, '../..')));
  return [...packages].map((folder) => readFileSync(join(folder, 'LICENSE_FONT'), 'utf8'));
}

let registered = false;

function register(): void {
  if (registered) return;
  registered = true;
  for (const [name, file] of Object.entries(fontPaths())) GlobalFonts.registerFromPath(file, name);
  GlobalFonts.registerFromPath(join('node_modules', CHINESE_FONT), 'Chinese');
}

const context = createCanvas(1, 1).getContext('2d');

export function textWidth(text: string, size: number, font: string): number {
  register();
  context.font = `${size}px ${facesFor(font, text)}`;
  const plain = text.replace(/\[color=#\w+\]|\[\/color\]|<a href=(['"]).*?\1>|<\/a>/g, '');
  return Math.max(0, ...plain.split('\n').map((line) => Math.ceil(context.measureText(line).width)));
}

/** Writes the compressed fonts that players load. */
export async function buildFonts(folder: string): Promise<void> {
  for (const [name, file] of Object.entries(fontPaths())) {
    const target = join(folder, `${name}.woff2`);
    if (!existsSync(target)) writeWhole(target, await compress(readFileSync(file)));
  }
}
