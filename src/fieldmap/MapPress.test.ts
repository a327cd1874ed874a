import { expect, it, vi } from 'vitest';
import { stage } from '../engine/Stage';
import { makeComponent } from '../engine/testing/component';
import { startHeadless } from '../engine/testing/headless';
import { MapDrag } from '../ui/framework/MapDrag';
import { MapPress } from './MapPress';

it.each([
  ['touch the land', 4, 1],
  ['scale it', 60, 0],
])('two fingers that %s, slipping by %i pixels, tap the march below one of them: %i', (_what, way, taps) => {
  startHeadless(1334, 750);
  const land = makeComponent({ width: 1334, height: 750 });
  const march = makeComponent({ width: 100, height: 130 });
  land.addChild(march).setXY(300, 300);
  const tapped = vi.fn();
  march.onClick(null, tapped);
  const zoomBy = vi.fn();
  const map = { startPress: vi.fn(), endPress: vi.fn(), zoomBy };
  const press = new MapPress(map, new MapDrag(land, () => {}));
  land.on('down', press, press.down);
  const { input } = stage;
  input.pointerDown(1, 350, 350);
  input.pointerDown(2, 600, 350);
  input.pointerMove(2, 600 + way, 350);
  input.pointerUp(2, 600 + way, 350);
  input.pointerUp(1, 350, 350);
  expect([zoomBy.mock.calls.length, tapped.mock.calls.length]).toEqual([1, taps]);
  press.stop();
  land.dispose();
});
