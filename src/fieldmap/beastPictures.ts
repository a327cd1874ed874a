import { BattleConfig } from '../battle/sim/BattleConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { LoadItem } from '../engine/Loader';
import { BossState, WorldBossData } from '../events/WorldBossData';

/**
 * Pictures of the boss. They are loaded before the field map opens, because a boss who is already there is visible at
 * once.
 */
export function beastPictures(): LoadItem[] {
  const { worldBossOpenId, worldBossStatuInfo, worldBossInfo } = WorldBossData.inst;
  if (!worldBossInfo || worldBossOpenId !== WorldBossData.RMAPBoss || worldBossStatuInfo.state > BossState.FIGHTS)
    return [];
  const strike = TemplateReader.getTemplateById(TemplateReader.EFFECT, BattleConfig.EFF_BOSS_STRIKES);
  const figures = [BattleConfig.UNIT_BEHAVIOR_STAND, BattleConfig.UNIT_BEHAVIOR_ATTACK].map((behavior) =>
    ResConfig.getAniUrl(worldBossInfo.heroId, behavior, BattleConfig.DIR_BOTTOM_LEFT),
  );
  return [...figures, ResConfig.getEffectUrl(strike?.name ?? '')].map((url) => ({ url, type: 'atlas' }));
}
