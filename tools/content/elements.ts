import type { ComponentData } from '../../src/engine/ui/PackageFormat';

// Types and constants for both steps of building a screen: the layout (component.ts) and the output (emitter.ts).

/** What `ComponentBuilder` needs to know about the package and about other components, pictures and texts. */
export interface Surroundings {
  pkg: string;
  /** Address, size and type of a component or picture, by "Package/name" or by its name alone. */
  find(src: string): { url: string; width: number; height: number; type?: string } | null;
  /**
   * Adds a picture of an emblem (an icon in one colour tone) to the package. Returns its name, or null if there is no
   * such emblem.
   */
  icon(name: string, tone: string, size: number): string | null;
  language(id: number): string | undefined;
}

export interface Placed {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The names inside a component, for the generated types. `children` maps a name to its type. */
export interface ShapeOf {
  children: Record<string, string>;
  controllers: string[];
  transitions: string[];
}

export interface BuiltComponent {
  data: ComponentData;
  shape: ShapeOf;
}

// Each component is laid out a second time, larger by these numbers of units, to find out how its children move and
// grow.
export const GROWTH_X = 400;
export const GROWTH_Y = 200;
export const SCREEN_WIDTH = 1334;
export const PICTURE_CORNER = 8;
/** Smallest text size, in stage units. A small phone shows half as many pixels. */
export const SMALLEST_TEXT = 20;
export const DEFINITIONS = new Set(['controller', 'transition', 'look', 'key', 'li', 'item']);

export const numbers = (text: string) =>
  text
    .trim()
    .split(/[\s,]+/)
    .map(Number);

export const flag = (text: string | undefined) => text === 'true' || text === '1';
