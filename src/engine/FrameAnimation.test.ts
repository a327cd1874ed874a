/*
 * Checks the events, the final state and the pausing of frame animations by advancing a simulated
 * clock. `made` puts the sprite into a parent, because it only ticks while it has one.
 */
import { Container, Texture } from 'pixi.js';
import { expect, it } from 'vitest';
import { FrameAnimation } from './FrameAnimation';
import { stage } from './Stage';
import { startHeadless } from './testing/headless';

const world = startHeadless();

function made(frames = 4): { ani: FrameAnimation; events: string[]; parent: Container } {
  const ani = new FrameAnimation();
  ani.frames = Array.from({ length: frames }, () => new Texture());
  ani.interval = 100;
  const events: string[] = [];
  ani.events.on('complete', null, () => events.push(`end at ${ani.index}`));
  const parent = new Container();
  parent.addChild(ani);
  return { ani, events, parent };
}

it("sends 'complete' after every cycle, and keeps the last frame if it does not loop", () => {
  const { ani, events } = made();
  ani.replay(0, true);
  world.advance(810, 50);
  // Four frames of 100 ms make a cycle of 400 ms, so 810 ms contain two ends. A looping animation
  // is already back at frame 0 when 'complete' is sent.
  expect(events).toEqual(['end at 0', 'end at 0']);
  ani.replay(0, false);
  world.advance(1000, 50);
  expect([events.length, ani.index, ani.playing]).toEqual([3, 3, false]);
});

it('sends an event for the label of each frame that it reaches', () => {
  const { ani } = made();
  const hits: number[] = [];
  ani.addLabel('hit', 2);
  ani.events.on('hit', null, () => hits.push(ani.index));
  ani.replay(0, false);
  // An update that brings 250 ms steps through frames 1 and 2 singly, so the label is not jumped
  // over.
  world.advance(1000, 250);
  expect(hits).toEqual([2]);
});

it("can be replayed or destroyed by its 'complete' listener, and pauses without a parent", () => {
  const { ani, parent } = made(2);
  let ends = 0;
  ani.events.on('complete', null, () => (++ends === 1 ? ani.replay(0, false) : ani.destroy()));
  ani.replay(0, false);
  // A cycle lasts 200 ms here, so the animation is detached before its first end.
  world.advance(150, 50);
  parent.removeChild(ani);
  world.advance(1000, 50);
  expect(ends).toBe(0);
  parent.addChild(ani);
  world.advance(1000, 50);
  expect([ends, ani.destroyed, stage.tickingCount]).toEqual([2, true, 0]);
});
