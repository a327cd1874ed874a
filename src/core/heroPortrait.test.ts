/*
 * Tests hero portraits against a simulated platform whose `files` function answers each load.
 * Requests only start or queue a load, and `world.settle()` lets it finish, so checks before and
 * after it see the loading and the loaded state. The first test covers replaced, failed and
 * cancelled loads, the second the poses of a beaten hero.
 */
import { expect, it } from 'vitest';
import { setReporter } from '../engine/report';
import type { Skeleton } from '../engine/Skeleton';
import { startHeadless } from '../engine/testing/headless';
import { UiObject } from '../engine/ui/UiObject';
import { ComFunConfig } from './ComFunConfig';
import { clearHeroPortrait, showHeroPortrait } from './heroPortrait';

it('each holder shows the last requested hero, and the placeholder until that hero is loaded', async () => {
  const world = startHeadless();
  setReporter(() => {});
  const still = { duration: 100, tracks: [] };
  // Hero 0 gets no file, so its load fails. Each skeleton's bone is named after its URL, which
  // lets `hero` tell which file is shown.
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
  // This arrives while 1001 is loading, so it is only stored. When 1001 ends, the stored hero
  // differs and 1002 is loaded.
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
  // Checked without settling: a redraw that started a new load would have hidden the holder by
  // now.
  expect([first.visible, placeholder.visible]).toEqual([true, false]);
  ComFunConfig.createHeroSpineAni(first, placeholder, 0);
  await world.settle();
  expect([first.visible, placeholder.visible]).toEqual([false, true]);

  // A portrait that is removed while loading does not appear later, and the next one loads as usual.
  ComFunConfig.createHeroSpineAni(second, null, 1004);
  // This destroys the skeleton, so the pending load ends without effect. The request for 1005 then
  // creates a new skeleton.
  clearHeroPortrait(second);
  await world.settle();
  expect(second.node.children).toEqual([]);
  ComFunConfig.createHeroSpineAni(second, null, 1005);
  await world.settle();
  expect([hero(second), second.visible]).toEqual(['res/spine/hero/1005.sk', true]);
});

// `turn` rotates the figure from 0 to -90 degrees within 100 ms, so the angle tells how far the
// fall has come.
it('a redraw does not interrupt the fall of a hero, who then stays on the ground until he is shown without defeat', async () => {
  const world = startHeadless();
  const turn = {
    bone: 'figure',
    property: 'rotation',
    keys: [
      [0, 0],
      [100, -90],
    ],
  };
  const animations = [
    { name: 'stand', duration: 100, tracks: [] },
    { name: 'dead', duration: 100, tracks: [turn] },
  ];
  const file = JSON.stringify({ image: 'a.png', pieces: {}, bones: [{ name: 'figure' }], animations });
  world.platform.files = (url) => (url.endsWith('.sk') ? file : 'picture');
  const place = new UiObject();
  const figure = () => place.node.children[0] as Skeleton;
  const angle = () => Math.round(figure().children[0].angle);
  showHeroPortrait(place, null, 2001, { defeat: 'falls' });
  await world.settle();
  figure().update(50);
  // "falls" and "lies" share one portrait key, so this call returns early. After 50 of 100 ms the
  // figure stays at -45 degrees and keeps playing.
  showHeroPortrait(place, null, 2001, { defeat: 'lies' });
  await world.settle();
  expect([angle(), figure().playing]).toEqual([-45, true]);
  // Without `defeat` the key differs, so the hero is loaded again and stands at 0 degrees.
  showHeroPortrait(place, null, 2001);
  await world.settle();
  expect(angle()).toBe(0);
  // Coming from a standing hero, "lies" shows the last pose of the fall at once, without playing
  // it.
  showHeroPortrait(place, null, 2001, { defeat: 'lies' });
  await world.settle();
  expect([angle(), figure().playing]).toEqual([-90, false]);
});
