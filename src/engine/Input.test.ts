import { expect, it, vi } from 'vitest';
import { stage } from './Stage';
import { makeComponent } from './testing/component';
import { startHeadless } from './testing/headless';

it.each([
  [667, 375],
  [1334, 750],
  [2668, 1500],
])('a press hits what is shown there on a screen of %i pixels', (width, height) => {
  const world = startHeadless(width, height);
  const component = makeComponent({ width: 100, height: 50 });
  component.setXY(900, 600);
  const clicked = vi.fn();
  component.onClick(null, clicked);
  world.click(950, 625);
  expect([stage.width, clicked.mock.calls.length]).toEqual([1334, 1]);
  world.click(475, 312);
  expect(clicked).toHaveBeenCalledOnce();
  component.dispose();
});
