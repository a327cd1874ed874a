/*
 * Drives `MapPress` with simulated fingers on a headless stage, to check which finger movements
 * still leave a click to the component below. Each test builds its own map through `startMap`,
 * sends pointer events through `stage.input`, then stops the press and disposes its components.
 */
import { expect, it, vi } from 'vitest';
import { stage } from '../../engine/Stage';
import { makeComponent } from '../../engine/testing/component';
import { startHeadless } from '../../engine/testing/headless';
import { MapDrag } from '../../ui/framework/MapDrag';
import { MapPress } from './MapPress';

function startMap() {
  startHeadless(1334, 750);
  const land = makeComponent({ width: 1334, height: 750 });
  const zoomBy = vi.fn();
  const map = { startPress: vi.fn(), endPress: vi.fn(), zoomBy };
  const press = new MapPress(map, new MapDrag(land, () => {}));
  // `MapPress` adds its own move and up listeners to the stage, but relies on its owner to pass it
  // the presses on the map.
  land.on('down', press, press.down);
  return { land, zoomBy, press };
}

it.each([
  ['touch the map', 4, 1],
  ['zoom the map', 60, 0],
])('two fingers that %s, moving by %i pixels, cause %i taps on the march below one of them', (_what, way, taps) => {
  const { land, zoomBy, press } = startMap();
  const march = makeComponent({ width: 100, height: 130 });
  land.addChild(march).setXY(300, 300);
  const tapped = vi.fn();
  march.onClick(null, tapped);
  const { input } = stage;
  input.pointerDown(1, 350, 350);
  input.pointerDown(2, 600, 350);
  input.pointerMove(2, 600 + way, 350);
  input.pointerUp(2, 600 + way, 350);
  input.pointerUp(1, 350, 350);
  // Both cases zoom once, as any two-finger move does: from 250 pixels apart to 254 or 310. Only
  // the larger change cancels the click.
  expect([zoomBy.mock.calls.length, tapped.mock.calls.length]).toEqual([1, taps]);
  press.stop();
  land.dispose();
});

it('while one finger is on the map, another one can press a button above it', () => {
  const { land, press } = startMap();
  const button = makeComponent({ width: 100, height: 50 });
  const pressed = vi.fn();
  button.onClick(null, pressed);
  const { input } = stage;
  input.pointerDown(1, 350, 350);
  input.pointerDown(2, 50, 25);
  // This finger has no entry in `pressPoints`, so its slip counts as 0.
  input.pointerMove(2, 53, 25);
  input.pointerUp(2, 53, 25);
  expect(pressed).toHaveBeenCalledOnce();
  input.pointerUp(1, 350, 350);
  press.stop();
  for (const one of [land, button]) one.dispose();
});
