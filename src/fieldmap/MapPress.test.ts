/*
 * Simulates fingers on a headless stage to check that `MapPress` zooms with two fingers without
 * swallowing clicks on things above the land. The map consists of mocks and the drag callback does
 * nothing, so the tests judge only zoom calls and clicks.
 */
import { expect, it, vi } from 'vitest';
import { stage } from '../engine/Stage';
import { makeComponent } from '../engine/testing/component';
import { startHeadless } from '../engine/testing/headless';
import { MapDrag } from '../ui/framework/MapDrag';
import { MapPress } from './MapPress';

function startLand() {
  startHeadless(1334, 750);
  const land = makeComponent({ width: 1334, height: 750 });
  const zoomBy = vi.fn();
  const map = { startPress: vi.fn(), endPress: vi.fn(), zoomBy };
  const press = new MapPress(map, new MapDrag(land, () => {}));
  land.on('down', press, press.down);
  return { land, zoomBy, press };
}

it.each([
  ['touch the land', 4, 1],
  ['scale it', 60, 0],
])('two fingers that %s, slipping by %i pixels, tap the march below one of them: %i', (_what, way, taps) => {
  const { land, zoomBy, press } = startLand();
  const march = makeComponent({ width: 100, height: 130 });
  land.addChild(march).setXY(300, 300);
  const tapped = vi.fn();
  march.onClick(null, tapped);
  const { input } = stage;
  input.pointerDown(1, 350, 350);
  input.pointerDown(2, 600, 350);
  // The distance between the fingers grows from 250 to 254 or 310. Either change zooms once, but
  // only the larger one cancels the click of the resting finger.
  input.pointerMove(2, 600 + way, 350);
  input.pointerUp(2, 600 + way, 350);
  input.pointerUp(1, 350, 350);
  expect([zoomBy.mock.calls.length, tapped.mock.calls.length]).toEqual([1, taps]);
  press.stop();
  land.dispose();
});

it('while one finger rests on the land, another one can press a button over it', () => {
  const { land, press } = startLand();
  const button = makeComponent({ width: 100, height: 50 });
  const pressed = vi.fn();
  button.onClick(null, pressed);
  const { input } = stage;
  input.pointerDown(1, 350, 350);
  // The button is not a child of the land, so `down` does not run for this finger: `spread` stays
  // 0, and the 3-pixel move neither zooms nor cancels the click.
  input.pointerDown(2, 50, 25);
  input.pointerMove(2, 53, 25);
  input.pointerUp(2, 53, 25);
  expect(pressed).toHaveBeenCalledOnce();
  input.pointerUp(1, 350, 350);
  press.stop();
  for (const one of [land, button]) one.dispose();
});
