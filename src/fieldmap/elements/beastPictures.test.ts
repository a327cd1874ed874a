/*
 * Checks how many pictures the boss needs, and that his strike effect is among them, for
 * combinations of map and state. The boss data and the table lookup are replaced by mocks.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { TemplateReader } from '../../core/TemplateReader';
import { BossState, WorldBossData, WorldBossInfo } from '../../events/WorldBossData';
import { beastPictures } from './beastPictures';
import { partOf } from '../../core/testing/partOf';

// The spies sit on shared classes, so they are undone after each case.
afterEach(() => void vi.restoreAllMocks());

it.each([
  [WorldBossData.RMAPBoss, BossState.WAITS, 3],
  [WorldBossData.RMAPBoss, BossState.FIGHTS, 3],
  [WorldBossData.RMAPBoss, BossState.OVER, 0],
  [WorldBossData.WMAPBoss, BossState.FIGHTS, 0],
])('boss %i in state %i needs %i pictures on the field map', (boss, state, count) => {
  const bossData = {
    worldBossOpenId: boss,
    worldBossStatuInfo: { state, time: 0 },
    worldBossInfo: Object.assign(new WorldBossInfo(), { heroId: 91001 }),
  };
  vi.spyOn(WorldBossData, 'inst', 'get').mockReturnValue(partOf(bossData));
  vi.spyOn(TemplateReader, 'getTemplateById').mockReturnValue(partOf({ name: 'beast_strike' }));
  const urls = beastPictures().map(({ url }) => url);
  expect(urls).toHaveLength(count);
  // An empty list has no effect picture to look for.
  if (count) expect(urls).toContain('res/atlas/effect/beast_strike.atlas');
});
