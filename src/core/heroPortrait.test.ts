import { expect, it } from 'vitest';
import { setReporter } from '../engine/report';
import type { Skeleton } from '../engine/Skeleton';
import { startHeadless } from '../engine/testing/headless';
import { UiObject } from '../engine/ui/UiObject';
import { ComFunConfig } from './ComFunConfig';
import { clearHeroPortrait } from './heroPortrait';

it('each holder shows the last requested hero, and the placeholder until that hero is loaded', async () => {
  const world = startHeadless();
  setReporter(() => {});
  const still = { duration: 100, tracks: [] };
  world.platform.files = (url) =>
    url.includes('/0.')
      ? null
      : url.endsWith('.sk')
        ? JSON.stringify({
            image: 'a.png',
            pieces: {},
            bones: [{ name: url }],
            animations: [{ name: 'animation', ...still }],
          })
        : 'picture';
  const first = new UiObject();
  const second = new UiObject();
  const placeholder = new UiObject();
  const hero = (place: UiObject) => (place.node.children[0] as Skeleton).children[0]?.label;
  ComFunConfig.createHeroSpineAni(first, placeholder, 1001);
  ComFunConfig.createHeroSpineAni(first, placeholder, 1002);
  ComFunConfig.createHeroSpineAni(second, null, 1003, false);
  expect([first.visible, placeholder.visible]).toEqual([false, true]);
  await world.settle();
  expect([hero(first), hero(second), first.visible, placeholder.visible]).toEqual([
    'res/spine/hero/1002.sk',
    'res/spine/hero/1003.sk',
    true,
    false,
  ]);
  expect([(first.node.children[0] as Skeleton).playing, (second.node.children[0] as Skeleton).playing]).toEqual([
    true,
    false,
  ]);
  // A redraw with the same hero changes nothing.
  ComFunConfig.createHeroSpineAni(first, placeholder, 1002);
  expect([first.visible, placeholder.visible]).toEqual([true, false]);
  ComFunConfig.createHeroSpineAni(first, placeholder, 0);
  await world.settle();
  expect([first.visible, placeholder.visible]).toEqual([false, true]);

  // A portrait that is removed while loading does not appear later, and the next one loads as usual.
  ComFunConfig.createHeroSpineAni(second, null, 1004);
  clearHeroPortrait(second);
  await world.settle();
  expect(second.node.children).toEqual([]);
  ComFunConfig.createHeroSpineAni(second, null, 1005);
  await world.settle();
  expect([hero(second), second.visible]).toEqual(['res/spine/hero/1005.sk', true]);
});
