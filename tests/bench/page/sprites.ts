import { Container, Sprite, Texture } from 'pixi.js';
import { FrameAnimation } from '../../../src/engine/FrameAnimation';
import { createRenderer } from '../../../src/engine/platform/createRenderer';
import { platform, usePlatform } from '../../../src/engine/Platform';
import { stage } from '../../../src/engine/Stage';
import { timer } from '../../../src/engine/Timers';

const COUNT = 10_000;
const FRAMES = 120;

function dots(): Texture[] {
  return ['#c98f3a', '#4f9f7c', '#b8422e', '#4677b0'].map((color) => {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = 16;
    const context = canvas.getContext('2d')!;
    context.fillStyle = color;
    context.fillRect(0, 0, 16, 16);
    return Texture.from(canvas);
  });
}

function place(sprite: Sprite, i: number, frame: number): void {
  sprite.position.set((i * 7 + frame * (1 + (i % 3))) % 1320, (i * 13 + frame) % 740);
}

const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1];

/**
 * Script time per frame in milliseconds, for plain PixiJS sprites and for animations of the engine. Both are measured
 * in every frame, so that a busy machine slows them down equally.
 */
export async function compare(): Promise<{ plain: number; engine: number }> {
  const renderer = await createRenderer('#000000');
  // The test machine has no graphics processor. With a tiny canvas the script need not wait for the drawing.
  renderer.resize(1, 1);
  const frames = dots();

  const bare = new Container();
  const sprites = Array.from({ length: COUNT }, () => bare.addChild(new Sprite(frames[0])));

  const before = platform;
  usePlatform({ ...before, render: (root) => renderer.render({ container: root }) });
  const animations = Array.from({ length: COUNT }, (_, i) => {
    const one = stage.root.addChild(new FrameAnimation());
    one.frames = frames;
    one.interval = 100;
    one.replay(i % 4);
    return one;
  });
  let frame = 0;
  const move = () => animations.forEach((one, i) => place(one, i, frame));
  timer.frameLoop(1, animations, move);

  const plain: number[] = [];
  const engine: number[] = [];
  for (; frame < FRAMES; frame++) {
    let start = performance.now();
    sprites.forEach((sprite, i) => {
      place(sprite, i, frame);
      if (frame % 6 === i % 6) sprite.texture = frames[(frame / 6 + i) & 3];
    });
    renderer.render({ container: bare });
    plain.push(performance.now() - start);
    start = performance.now();
    stage.frame(1000 / 60);
    engine.push(performance.now() - start);
    await new Promise((resolve) => setTimeout(resolve));
  }
  timer.clear(animations, move);
  for (const one of animations) one.destroy();
  usePlatform(before);
  return { plain: median(plain), engine: median(engine) };
}
