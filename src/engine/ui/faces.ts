import { UiConfig } from './UiConfig';

/** Letters that the title font lacks: Greek, Cyrillic, Vietnamese and rare Latin ones. */
const NOT_IN_TITLES =
  /[ĈĉĔĕĜĝĤĥĨĩĬĭĴĵĸŎŏŜŝŨũŬŭ\u0180-\u0191\u0193-\u0217\u021c-\u02af\u0370-\u1e7f\u1e86-\u1ef1\u1ef4-\u1fff]/;

/**
 * Fonts for a text: letters that the first one lacks are taken from the next. The title font is used only if it has all
 * letters, so that no word mixes two fonts.
 */
export function facesFor(font: string, text: string): string {
  const { titleFont, boldFont, otherFonts } = UiConfig;
  const isTitle = font === titleFont;
  const faces = !isTitle ? [font] : NOT_IN_TITLES.test(text) ? [boldFont] : [titleFont, boldFont];
  return [...faces, ...otherFonts].join();
}
