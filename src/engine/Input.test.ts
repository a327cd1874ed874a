import { expect, it, vi } from 'vitest';
import type { PointerInfo } from './Input';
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

it('a tap reaches what it touched, though that flies on; a drag does not, nor a tap on what is closed meanwhile', () => {
  startHeadless(1334, 750);
  const button = makeComponent({ width: 100, height: 50 });
  const clicked = vi.fn();
  button.onClick(null, clicked);
  const tap = (meanwhile: () => void, slip = 0) => {
    button.setXY(0, 0);
    stage.input.pointerDown(0, 50, 25);
    meanwhile();
    stage.input.pointerUp(0, 50 + slip, 25);
    return clicked.mock.calls.length;
  };
  expect(tap(() => button.setXY(300, 300))).toBe(1);
  expect(tap(() => button.setXY(300, 300), 200)).toBe(1);
  expect(tap(() => void (button.visible = false))).toBe(1);
  button.dispose();
});

it('a finger beside a small button means it, unless something else there is nearer or lies over it', () => {
  startHeadless(1334, 750);
  const row = makeComponent({ width: 600, height: 80 });
  const small = makeComponent({ width: 30, height: 30 });
  const cover = makeComponent({ width: 60, height: 60 });
  row.addChild(small).setXY(500, 25);
  row.addChild(cover).setXY(485, 10);
  cover.visible = false;
  const clicked: string[] = [];
  row.onClick(null, () => clicked.push('row'));
  small.onClick(null, (info: PointerInfo) => (info.stop(), clicked.push('small')));
  const tap = (x: number) => {
    stage.input.pointerDown(0, x, 40);
    stage.input.pointerUp(0, x, 40);
    return clicked.pop();
  };
  expect([490, 515, 540, 560, 300].map(tap)).toEqual(['small', 'small', 'small', 'row', 'row']);
  cover.visible = true;
  expect(tap(490)).toBe('row');
  row.dispose();
});
