import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { LoadItem } from '../../engine/Loader';
import { BossState, WorldBossData } from '../../events/WorldBossData';

/**
 * Pictures of the boss. They are loaded before the field map opens, because a boss who is already there is visible at
 * once.
 */
export function beastPictures(): LoadItem[] {
  const { worldBossOpenId, worldBossStatuInfo, worldBossInfo } = WorldBossData.inst;
  const isOnFieldMap = worldBossOpenId === WorldBossData.RMAPBoss;
  const hasLeft = worldBossStatuInfo.state > BossState.FIGHTS;
  if (!worldBossInfo || !isOnFieldMap || hasLeft) return [];
  const figures = [BattleConfig.UNIT_BEHAVIOR_STAND, BattleConfig.UNIT_BEHAVIOR_ATTACK].map((behavior) =>
    ResConfig.getAniUrl(worldBossInfo.heroId, behavior, BattleConfig.DIR_BOTTOM_LEFT),
  );
  const strike = TemplateReader.getTemplateById(TemplateReader.EFFECT, BattleConfig.EFF_BOSS_STRIKES);
  const strikeEffect = ResConfig.getEffectUrl(strike?.name ?? '');
  return [...figures, strikeEffect].map((url) => ({ url, type: 'atlas' }));
}
