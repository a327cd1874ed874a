import { BattleConfig } from '../battle/sim/BattleConfig';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { FrameAnimation } from '../engine/FrameAnimation';
import { timer } from '../engine/Timers';
import { MONSTER } from './ManResClass';

const MS_BETWEEN_LOADS = 300;

/**
 * Kind of the pictures for the leader of a monster. Beasts use pictures of enemy troops; robbers with a name use
 * pictures of heroes.
 */
export const monsterKind = (leader: string | number): string =>
  TemplateReader.getTemplateById(TemplateReader.ARMY, leader) ? ResConfig.ANI_ENEMY : ResConfig.ANI_HERO;

/** Loads the pictures of the map's monsters one by one while the game runs smoothly. */
export function loadMonsterAni(owner: object, variant: number): void {
  const table = variant ? TemplateReader.HLMAPFACTIONKINGELEMENT : TemplateReader.HLMAPELEMENT;
  const leaders = new Set(
    TemplateReader.getTemplateArray(table)
      .filter(({ type }) => type === MONSTER)
      .map(({ leader }) => String(leader)),
  );
  const waiting = [...leaders].map((leader) =>
    ResConfig.getAniUrl(leader, BattleConfig.UNIT_BEHAVIOR_STAND, BattleConfig.DIR_BOTTOM, monsterKind(leader)),
  );
  const loadNext = () => {
    if (SysGameConfig.getFrameLag(1, 2) > 1) return;
    const url = waiting.pop();
    if (url) FrameAnimation.load(url, undefined, url, 4);
    else timer.clear(owner, loadNext);
  };
  timer.loop(MS_BETWEEN_LOADS, owner, loadNext);
}
