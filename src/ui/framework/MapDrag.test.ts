/*
 * Checks how a drag on a map and taps on its content get along, with simulated fingers on a
 * headless stage. `startMap` builds a map with one tappable group, and each test moves fingers and
 * then reads the map's position and the number of taps.
 */
import { expect, it, vi } from 'vitest';
import { stage } from '../../engine/Stage';
import { makeComponent } from '../../engine/testing/component';
import { startHeadless } from '../../engine/testing/headless';
import { MapDrag } from './MapDrag';

function startMap() {
  const world = startHeadless(1334, 750);
  const map = makeComponent({ width: 2000, height: 750 });
  const group = makeComponent({ width: 140, height: 140 });
  map.addChild(group).setXY(300, 300);
  const tapped = vi.fn();
  group.onClick(null, tapped);
  const drag = new MapDrag(map, () => {});
  // The map can move sideways from -666 to 0 but not vertically. At x = -100, the group covers 200
  // to 340 on the stage, so the presses at x = 250, 220 and 320 hit it.
  drag.region = { x: -666, y: 0, width: 666, height: 0 };
  map.setXY(-100, 0);
  map.on('down', drag, drag.start);
  return { world, map, group, tapped, drag };
}

// Four pixels stay within `TAP_SLIP`. Eight exceed it, and the map then catches up the whole way,
// but the tap still counts. Twelve also cancel the tap.
it.each([
  [4, 0, 1],
  [8, 8, 1],
  [12, 12, 0],
])('a finger that moves %i pixels drags the map by %i and causes %i taps on the map', (way, moved, taps) => {
  const { world, map, group, tapped, drag } = startMap();
  world.drag(250, 350, 250 + way, 350);
  expect([map.x + 100, tapped.mock.calls.length]).toEqual([moved, taps]);
  drag.stop();
  // After `stop`, the map accepts the next tap at once.
  world.tap(group);
  expect(tapped).toHaveBeenCalledTimes(taps + 1);
  map.dispose();
});

it('a second finger can tap a button while the first one drags the map', () => {
  const { map, drag } = startMap();
  const button = makeComponent({ width: 100, height: 50 });
  const pressed = vi.fn();
  button.onClick(null, pressed);
  const { input } = stage;
  input.pointerDown(1, 250, 350);
  input.pointerMove(1, 300, 350);
  input.pointerDown(2, 50, 25);
  // The first finger's tap was cancelled by its move of 50 pixels, so this move cancels no clicks
  // again and the second finger's tap survives.
  input.pointerMove(1, 310, 350);
  input.pointerUp(2, 50, 25);
  expect(pressed).toHaveBeenCalledOnce();
  input.pointerUp(1, 310, 350);
  drag.stop();
  for (const one of [map, button]) one.dispose();
});

it('two fingers neither move the map nor cause a tap, and the next tap works immediately', () => {
  const { world, map, group, tapped, drag } = startMap();
  const { input } = stage;
  input.pointerDown(1, 220, 350);
  input.pointerDown(2, 320, 350);
  for (let way = 4; way <= 20; way += 4) {
    input.pointerMove(1, 220 + way, 350);
    input.pointerMove(2, 320 - way, 350);
  }
  input.pointerUp(1, 240, 350);
  // The finger that remains must not take over the drag.
  input.pointerMove(2, 290, 350);
  input.pointerUp(2, 290, 350);
  world.advance(500);
  expect([map.x, tapped.mock.calls.length]).toEqual([-100, 0]);
  world.tap(group);
  expect(tapped).toHaveBeenCalledOnce();
  drag.stop();
  map.dispose();
});
