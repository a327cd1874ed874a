import type { Container, WebGLRenderer } from 'pixi.js';
import { platform } from '../../../src/engine/Platform';
import { stage } from '../../../src/engine/Stage';
import { UiList } from '../../../src/engine/ui/UiList';
import { UiText } from '../../../src/engine/ui/UiText';
import { PlayerLogic } from '../../../src/player/PlayerLogic';
import { wait } from './scenes';

export interface Frames {
  count: number;
  /** Script time per frame in milliseconds: of the renderer, and of everything else. */
  drawing: number;
  others: number;
  /** Median script time per frame in milliseconds, of the renderer and everything else together. */
  median: number;
}

/** Measures the frames of the next `ms` milliseconds. */
export async function watch(ms: number): Promise<Frames> {
  const frame = stage.frame;
  const render = platform.render!;
  const times: number[] = [];
  let drawing = 0;
  stage.frame = function timed(elapsed: number) {
    const start = performance.now();
    frame.call(stage, elapsed);
    times.push(performance.now() - start);
  };
  platform.render = function timed(root: Container) {
    const start = performance.now();
    render.call(platform, root);
    drawing += performance.now() - start;
  };
  await wait(ms);
  stage.frame = frame;
  platform.render = render;
  const count = times.length;
  const all = times.reduce((sum, time) => sum + time, 0);
  return {
    count,
    drawing: drawing / count,
    others: (all - drawing) / count,
    median: times.sort((a, b) => a - b)[count >> 1],
  };
}

/** Runs `pass` without drawing the frames. */
export function withoutDrawing(pass: () => void): void {
  const { render } = platform;
  platform.render = () => {};
  pass();
  platform.render = render;
}

/**
 * Median script time per frame in milliseconds. Many frames run without a pause, so that a busy machine disturbs
 * little.
 */
async function measureFrames(frames: number, rounds: number): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    for (let frame = 0; frame < frames; frame++) stage.frame(1000 / 60);
    times.push((performance.now() - start) / frames);
    await wait(100);
  }
  return times.sort((a, b) => a - b)[rounds >> 1];
}

/** Script time per frame without the renderer. */
export async function undrawn(frames: number, rounds = 9): Promise<number> {
  const { render } = platform;
  platform.render = () => {};
  const time = await measureFrames(frames, rounds);
  platform.render = render;
  return time;
}

/**
 * Script time per frame with the renderer. The test machine has no graphics processor. With a tiny canvas and few
 * frames at once, the script need not wait for the drawing.
 */
export async function drawn(frames = 10, rounds = 40): Promise<number> {
  const { pixi } = platform as unknown as { pixi: WebGLRenderer };
  const { width, height } = pixi.canvas;
  pixi.resize(1, 1);
  const time = await measureFrames(frames, rounds);
  pixi.resize(width, height);
  return time;
}

/**
 * Sends `count` changes of the player's attributes in one frame. Returns how often the game has updated the most
 * frequently updated text, and the same for lists.
 */
export async function burst(count: number): Promise<{ texts: number; lists: number }> {
  const counted = (kind: { prototype: object }, name: string) => {
    const times = new Map<object, number>();
    const own = Object.getOwnPropertyDescriptor(kind.prototype, name)!;
    Object.defineProperty(kind.prototype, name, {
      ...own,
      set(value: unknown) {
        times.set(this, (times.get(this) ?? 0) + 1);
        own.set!.call(this, value);
      },
    });
    return () => {
      Object.defineProperty(kind.prototype, name, own);
      return Math.max(0, ...times.values());
    };
  };
  const texts = counted(UiText, 'text');
  const lists = counted(UiList, 'numItems');
  await new Promise(requestAnimationFrame);
  for (let value = 1; value <= count; value++)
    PlayerLogic.dealSyncLocalAttr({
      attrs: { 10021: BigInt(value), 10002: BigInt(value), 10003: BigInt(value) },
    });
  stage.frame(1000 / 60);
  return { texts: texts(), lists: lists() };
}
