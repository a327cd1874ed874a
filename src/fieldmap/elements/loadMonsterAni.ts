/*
 * Fetches the standing pictures of a map's monsters in the background. The urls are collected once
 * from the element table, then a timer takes one from the list at each turn until none is left.
 */
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import { MONSTER } from './elementTypes';
import { loadFrames } from '../../engine/atlasFrames';

const MS_BETWEEN_LOADS = 300;
const LOWEST_PRIORITY = 4;
/** Mode of `getFrameLag` that counts frames, not seconds. */
const COUNTS_FRAMES = 2;

/** Loads the pictures of the map's monsters one by one while the game runs smoothly. */
export function loadMonsterAni(owner: object, variant: number): void {
  const table = variant ? TemplateReader.HLMAPFACTIONKINGELEMENT : TemplateReader.HLMAPELEMENT;
  const monsters = TemplateReader.getTemplateArray(table).filter(({ type }) => type === MONSTER);
  // Monsters with the same leader share a picture, so the set keeps its url from being queued
  // twice.
  const leaders = new Set(monsters.map(({ leader }) => String(leader)));
  const urlsToLoad = [...leaders].map((leader) =>
    ResConfig.getAniUrl(leader, BattleConfig.UNIT_BEHAVIOR_STAND, BattleConfig.DIR_BOTTOM, ResConfig.ANI_ENEMY),
  );
  const loadNext = () => {
    const wasLastFrameSlow = SysGameConfig.getFrameLag(1, COUNTS_FRAMES) > 1;
    // Skipping happens before `pop`, so the url stays in the list for a later turn.
    if (wasLastFrameSlow) return;
    const url = urlsToLoad.pop();
    if (url) loadFrames(url, undefined, url, LOWEST_PRIORITY);
    else timer.clear(owner, loadNext);
  };
  timer.loop(MS_BETWEEN_LOADS, owner, loadNext);
}
