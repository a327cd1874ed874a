// What is known of a screen's elements, for their layout and for the file that the game reads.

/** What the rest of the build knows about the things that a screen names. */
export interface Surroundings {
  pkg: string;
  /** Size and kind of a component or picture, by 'Package/name' or a bare name. */
  find(src: string): { url: string; width: number; height: number; type?: string } | null;
  /** Asks for a picture of an emblem and answers its name. */
  icon(name: string, tone: string, size: number): string | null;
  language(id: number): string | undefined;
}

export interface Placed {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What a child is to the program that asks for it. */
export interface ShapeOf {
  children: Record<string, string>;
  controllers: string[];
  transitions: string[];
}

export const GROWTH_X = 400;
export const GROWTH_Y = 200;
export const SCREEN_WIDTH = 1334;
export const PICTURE_CORNER = 8;
/** In units of the design size: on a small phone half as many. */
export const SMALLEST_TEXT = 20;
export const DEFINITIONS = new Set(['controller', 'transition', 'look', 'key', 'li', 'item']);

export const numbers = (text: string) =>
  text
    .trim()
    .split(/[\s,]+/)
    .map(Number);

export const flag = (text: string | undefined) => text === 'true' || text === '1';
