import type { Container, WebGLRenderer } from 'pixi.js';
import { platform } from '../../../src/engine/Platform';
import { stage } from '../../../src/engine/Stage';
import { UiList } from '../../../src/engine/ui/UiList';
import { UiText } from '../../../src/engine/ui/UiText';
import { PlayerLogic } from '../../../src/player/PlayerLogic';
import { wait } from './scenes';

export interface Frames {
  count: number;
  /** Milliseconds of script a frame: the renderer's, and all others. */
  drawing: number;
  others: number;
  /** Of both together. */
  median: number;
}

/** What the frames of this time cost. */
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

/** Lets frames pass that nobody sees. */
export function unseen(pass: () => void): void {
  const { render } = platform;
  platform.render = () => {};
  pass();
  platform.render = render;
}

/** Milliseconds of script a frame: many at once, so that a busy machine disturbs little. */
async function inARow(frames: number, rounds: number): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    for (let frame = 0; frame < frames; frame++) stage.frame(1000 / 60);
    times.push((performance.now() - start) / frames);
    await wait(100);
  }
  return times.sort((a, b) => a - b)[rounds >> 1];
}

/** Without the renderer. */
export async function undrawn(frames: number, rounds = 9): Promise<number> {
  const { render } = platform;
  platform.render = () => {};
  const time = await inARow(frames, rounds);
  platform.render = render;
  return time;
}

/**
 * With the renderer. There is no graphics processor here: a tiny canvas and few frames at once leave its work out, for which
 * the script would have to wait.
 */
export async function drawn(frames = 10, rounds = 40): Promise<number> {
  const { pixi } = platform as unknown as { pixi: WebGLRenderer };
  const { width, height } = pixi.canvas;
  pixi.resize(1, 1);
  const time = await inARow(frames, rounds);
  pixi.resize(width, height);
  return time;
}

/** How often the busiest text and the busiest list are set anew when so many attributes come in one frame. */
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
    } as never);
  stage.frame(1000 / 60);
  return { texts: texts(), lists: lists() };
}
