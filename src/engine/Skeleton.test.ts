/*
 * Plays a small skeleton without a screen, from loading to destruction, on a clock that the test
 * advances itself. One event list records the load callback, cycle ends and labels together, so
 * their order is checked too. The steps build on each other: each continues with the same figure
 * and the pose left before.
 */
import { Container } from 'pixi.js';
import { expect, it } from 'vitest';
import { Callback } from './Callback';
import { Skeleton } from './Skeleton';
import type { SkeletonFile } from './SkeletonFormat';
import { stage } from './Stage';
import { startHeadless } from './testing/headless';

/**
 * 'stand' moves only the body and 'hit' only the arm, so a pose left over from the other animation
 * would show.
 */
const file: SkeletonFile = {
  image: 'hero.png',
  pieces: { arm: { x: 0, y: 0, w: 8, h: 8 } },
  bones: [
    { name: 'body', y: 5 },
    { name: 'arm', parent: 'body', piece: 'arm', rotation: 10 },
  ],
  animations: [
    {
      name: 'stand',
      duration: 200,
      tracks: [
        {
          bone: 'body',
          property: 'x',
          keys: [
            [0, 0],
            [100, 10],
            [200, 0],
          ],
        },
      ],
    },
    {
      name: 'hit',
      duration: 300,
      tracks: [
        {
          bone: 'arm',
          property: 'rotation',
          keys: [
            [0, 0],
            [300, 90],
          ],
        },
      ],
      labels: [
        { name: 'shake', time: 0 },
        { name: 'hit', time: 150 },
      ],
    },
  ],
};

it('plays after loading, sends events for cycles and labels, and keeps the last pose without `loop`', async () => {
  const world = startHeadless();
  world.platform.files = (url) => (url.endsWith('.sk') ? JSON.stringify(file) : 'picture');
  const parent = stage.root.addChild(new Container());
  const figure = parent.addChild(new Skeleton());
  const events: string[] = [];
  figure.events.on('stopped', null, () => events.push('stopped'));
  figure.events.on('label', null, (name: string) => events.push(name));
  figure.load(
    'hero.sk',
    Callback.of(null, () => events.push('loaded')),
  );
  // The bones become children only once the file has loaded.
  await world.settle();
  const [body] = figure.children;
  world.advance(50, 50);
  expect([figure.animationName, body.x, body.y]).toEqual(['stand', 5, 5]);
  // 50 + 350 = 400 ms, which ends two cycles of 200 ms.
  world.advance(350, 50);
  expect(events).toEqual(['loaded', 'stopped', 'stopped']);

  // Must come before `play`, which sends 'shake' at time 0 immediately.
  events.length = 0;
  expect(figure.play('hit', false)).toBe(true);
  const arm = body.getChildByLabel('arm')!;
  world.advance(1000, 100);
  expect(events).toEqual(['shake', 'hit', 'stopped']);
  // `play` has reset the body; the track's 90 replaces the arm's own 10.
  expect([body.x, arm.angle, figure.playing]).toEqual([0, 90, false]);
  expect(figure.play('nonsense')).toBe(false);

  figure.playbackRate = 0;
  figure.play(0);
  // At rate 0 the time stays at 0, where the first key has x = 0.
  world.advance(500);
  expect(body.x).toBe(0);
  figure.destroy();
});
