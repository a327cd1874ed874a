import type { TextStyleOptions } from 'pixi.js';
import { cutText } from './letters';

const COLOR = /\[color=(#(?:[0-9a-fA-F]{3,4}|[0-9a-fA-F]{6}|[0-9a-fA-F]{8}))\]|\[\/color\]/g;
const LINK = /<a href=(['"])(.*?)\1>([\s\S]*?)<\/a>/g;

export interface Run {
  text: string;
  color?: string;
  link?: string;
}

/**
 * Cuts a text to `count` letters. Colour tags stay and are not counted: with 6 letters, "[color=#f00]gold[/color] coin"
 * becomes "[color=#f00]gold[/color] c".
 */
export function firstLetters(text: string, count: number): string {
  let lettersLeft = count;
  // Tags divide the text into pieces. The loop ends at the piece in which to cut.
  let pieceStart = 0;
  for (const { 0: tag, index: pieceEnd } of text.matchAll(COLOR)) {
    const pieceLength = pieceEnd - pieceStart;
    if (pieceLength >= lettersLeft) break;
    lettersLeft -= pieceLength;
    pieceStart = pieceEnd + tag.length;
  }
  return text.slice(0, pieceStart) + cutText(text.slice(pieceStart), lettersLeft);
}

/** Converts colour tags into the tags of the renderer. All other brackets remain text. */
export function toTagged(text: string): { text: string; tags: Record<string, TextStyleOptions> | undefined } {
  if (!text.includes('[')) return { text, tags: undefined };
  const tags: Record<string, TextStyleOptions> = {};
  const openColors: string[] = [];
  const tagged = text.replace(COLOR, (tag, color?: string) => {
    if (color) {
      tags[color] = { fill: color };
      openColors.push(color);
      return `<${color}>`;
    }
    const lastColor = openColors.pop();
    return lastColor ? `</${lastColor}>` : tag;
  });
  const hasColors = Object.keys(tags).length > 0;
  if (!hasColors) return { text, tags: undefined };
  const missingEndTags = openColors.reverse().map((color) => `</${color}>`);
  return { text: tagged + missingEndTags.join(''), tags };
}

/** Removes the tags of colours and links. */
export function plainText(text: string): string {
  return text.replace(LINK, '$3').replace(COLOR, '');
}

/**
 * Splits a text into pieces that have one colour and one link each. "10 [color=#f00]gold[/color]" becomes "10 " without
 * a colour and "gold" in red.
 */
export function toRuns(text: string): Run[] {
  const runs: Run[] = [];
  // `addRuns` adds and removes colours here, so that a colour continues into a link and after it.
  const openColors: string[] = [];
  let textStart = 0;
  for (const match of text.matchAll(LINK)) {
    const [link, , target, linkText] = match;
    addRuns(runs, openColors, text.slice(textStart, match.index));
    addRuns(runs, openColors, linkText, target);
    textStart = match.index + link.length;
  }
  addRuns(runs, openColors, text.slice(textStart));
  return runs;
}

/** Adds the pieces of a text that contains no link or lies inside `link`. `openColors`: colours without an end tag yet. */
function addRuns(runs: Run[], openColors: string[], text: string, link?: string): void {
  const add = (piece: string) => {
    if (piece) runs.push({ text: piece, color: openColors.at(-1), link });
  };
  let pieceStart = 0;
  for (const { 0: tag, 1: color, index } of text.matchAll(COLOR)) {
    add(text.slice(pieceStart, index));
    if (color) openColors.push(color);
    else openColors.pop();
    pieceStart = index + tag.length;
  }
  add(text.slice(pieceStart));
}
