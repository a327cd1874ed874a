/*
 * Runs the flights of `TweenEffect` on the real root, while `world.advance` moves the time on. The
 * tests share this root and the single `TweenEffect.inst`, so components kept after one flight can
 * be reused by a later test.
 */
import { type Container, Sprite } from 'pixi.js';
import { expect, it } from 'vitest';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiObject } from '../../engine/ui/UiObject';
import { root } from '../../engine/ui/UiRoot';
import { UiText } from '../../engine/ui/UiText';
import { startPanels } from './testing/panels';
import { TweenEffect } from './TweenEffect';

const sprites = (node: Container): Sprite[] =>
  node instanceof Sprite ? [node] : node.children.flatMap((child) => sprites(child));

const world = startPanels();
const target = root.addChild(new UiObject());

function row(): UiComponent {
  const list = root.addChild(new UiComponent());
  list.addChild(new UiObject()).setSize(100, 40);
  return list;
}

it('flying rows keep their textures, whatever the time between two lists', () => {
  const before = sprites(root.node).length;
  const counts = new Set<number>();
  for (let time = 0, next = 0, wait = 700; time < 20_000; time += 100) {
    if (time === next && wait < 2200) {
      // Lists start at 0, 800, 1700, 2700 ms and so on. The growing gap lets a list start while
      // the target's picture from the previous one is still shown, or after its removal.
      next += wait += 100;
      TweenEffect.inst.ListItemMoveObj(row(), target, null, null);
    }
    world.advance(100);
    const shown = sprites(root.node);
    counts.add(shown.length - before);
    expect(shown.filter(({ texture }) => texture.destroyed || texture.source?.destroyed)).toEqual([]);
  }
  // More than one extra sprite proves that pictures were really shown. The final count proves that
  // none stays behind.
  expect([Math.max(...counts) > 1, sprites(root.node).length]).toEqual([true, before]);
});

it('hides rows only while their pictures fly', () => {
  const list = row();
  TweenEffect.inst.ListItemMoveObj(list, target, null, null);
  const isSeen = () => list.children[0].visible;
  expect(isSeen()).toBe(false);
  world.advance(1000);
  expect(isSeen()).toBe(true);
});

it('places the frame of the tutorial around a text, which cannot have children', () => {
  const window = root.addChild(new UiComponent());
  const text = window.addChild(new UiText());
  text.setXY(300, 200);
  text.setSize(80, 20);
  TweenEffect.inst.createFrameAni(text, window, 100);
  world.advance(200);
  const { x, y } = window.findChild('frameAniByGuide')!;
  // The centre of the text: 300 + 80 / 2 = 340 and 200 + 20 / 2 = 210.
  expect([x, y]).toEqual([340, 210]);
});
