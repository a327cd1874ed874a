import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import { copyFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { facesFor } from '../../src/engine/ui/faces';

/** Font files by the name of the face. */
export const FONTS: Record<string, string> = {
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

export const fontPaths = (): string[] => Object.values(FONTS).map((file) => join('node_modules', file));

/** The fonts that an SVG needs. Texts in other scripts also use the fonts of this machine. */
export function fontsOf(drawing: string): { loadSystemFonts: boolean; fontFiles: string[] } {
  if (!drawing.includes('<text')) return { loadSystemFonts: false, fontFiles: [] };
  const isOther = OTHER_SCRIPTS.test(drawing);
  const more = isOther ? [join('node_modules', CHINESE_FONT)] : [];
  return { loadSystemFonts: isOther, fontFiles: [...fontPaths(), ...more] };
}

/** The licence text of each font family. */
export function fontLicences(): string[] {
  const packages = new Set(fontPaths().map((file) => join(file, '../..')));
  return [...packages].map((folder) => readFileSync(join(folder, 'LICENSE_FONT'), 'utf8'));
}

let registered = false;

function register(): void {
  if (registered) return;
  registered = true;
  for (const [name, file] of Object.entries(FONTS)) GlobalFonts.registerFromPath(join('node_modules', file), name);
  GlobalFonts.registerFromPath(join('node_modules', CHINESE_FONT), 'Chinese');
}

const context = createCanvas(1, 1).getContext('2d');

export function textWidth(text: string, size: number, font: string): number {
  register();
  context.font = `${size}px ${facesFor(font, text)}`;
  const plain = text.replace(/\[color=#\w+\]|\[\/color\]|<a href=(['"]).*?\1>|<\/a>/g, '');
  return Math.max(0, ...plain.split('\n').map((line) => Math.ceil(context.measureText(line).width)));
}

export function copyFonts(folder: string): void {
  mkdirSync(folder, { recursive: true });
  for (const [name, file] of Object.entries(FONTS)) {
    const target = join(folder, `${name}.ttf`);
    if (!existsSync(target)) copyFileSync(join('node_modules', file), target);
  }
}
