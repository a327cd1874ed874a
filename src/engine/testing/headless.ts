import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import { DOMAdapter } from 'pixi.js';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { Input } from '../Input';
import { HeadlessPlatform } from '../platform/HeadlessPlatform';
import { usePlatform } from '../Platform';
import { stage } from '../Stage';
import type { UiObject } from '../ui/UiObject';
import { placeOf } from './placeOf';

/** Pixels that a finger moves during a tap: no real finger holds quite still. */
const TAP_SLIP = { x: 3, y: -2 };

let prepared = false;

/** Gives the renderer a canvas for measuring texts, with the game's fonts if they have been built. */
function prepare(): void {
  if (prepared) return;
  prepared = true;
  const canvas = (width = 1, height = 1) => createCanvas(width, height) as never;
  DOMAdapter.set({
    createCanvas: canvas,
    createImage: () => ({}) as never,
    getCanvasRenderingContext2D: () => createCanvas(1, 1).getContext('2d').constructor,
    getWebGLRenderingContext: () => class {} as never,
    getNavigator: () => ({ userAgent: 'node', gpu: null }),
    getBaseUrl: () => '/',
    getFontFaceSet: () => null,
    fetch: (url, options) => fetch(url, options),
    parseXML: () => null as never,
  });
  const fonts = join(process.cwd(), '.cache/font');
  if (existsSync(fonts)) {
    for (const file of readdirSync(fonts))
      if (file.endsWith('.ttf')) GlobalFonts.registerFromPath(join(fonts, file), file.slice(0, -4));
  }
}

export interface World {
  platform: HeadlessPlatform;
  /** Runs frames until `ms` milliseconds have passed. */
  advance(ms: number, frameMs?: number): void;
  /** Runs one frame. */
  frame(ms?: number): void;
  /**
   * Waits until promises, such as those of loads, have settled. Does not wait for timers: wait for their effect with
   * `expect.poll`.
   */
  settle(): Promise<void>;
  click(x: number, y: number): void;
  /** Clicks the middle of an object. */
  tap(object: UiObject): void;
  drag(fromX: number, fromY: number, toX: number, toY: number, steps?: number): void;
}

/** Starts the engine without a screen, for tests. */
export function startHeadless(width = 1334, height = 750): World {
  prepare();
  const platform = new HeadlessPlatform();
  usePlatform(platform);
  // A new input does not know the taps of earlier tests.
  Object.assign(stage, { input: new Input(stage) });
  stage.resize(width, height);
  const frame = (ms = 1000 / 60) => {
    platform.time += ms;
    stage.frame(ms);
  };
  const click = (x: number, y: number) => {
    stage.input.pointerDown(0, x, y);
    stage.input.pointerMove(0, x + TAP_SLIP.x, y + TAP_SLIP.y);
    stage.input.pointerUp(0, x + TAP_SLIP.x, y + TAP_SLIP.y);
  };
  return {
    platform,
    frame,
    advance(ms, frameMs = 1000 / 60) {
      for (let left = ms; left > 0.001; left -= frameMs) frame(Math.min(frameMs, left));
    },
    settle: () => new Promise((resolve) => setImmediate(resolve)),
    click,
    tap(object) {
      const { x, y } = placeOf(object).middle;
      click(x, y);
    },
    drag(fromX, fromY, toX, toY, steps = 5) {
      stage.input.pointerDown(0, fromX, fromY);
      for (let i = 1; i <= steps; i++) {
        stage.input.pointerMove(0, fromX + ((toX - fromX) * i) / steps, fromY + ((toY - fromY) * i) / steps);
        frame();
      }
      stage.input.pointerUp(0, toX, toY);
    },
  };
}
