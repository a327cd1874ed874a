import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { WorldBossData } from '../events/WorldBossData';
import { getMarchingDataByUid } from '../fieldmap/marches/marchIndex';
import { CharData } from '../player/CharData';
import { BOSS_TREASURE, KINGS_TREASURE, TreasureStage } from './BaseTreasureClass';
import { isKing } from './kingsLegion';
import { PalaceData } from './PalaceData';

// When the king can open his treasure on the field map.

/** Key in the march index under which the world boss stands on the field map. */
const BOSS_TEAM = '-2';

/** Whether the player is the king and can open his treasure now. */
export function IsShowKingPalaceRedPiont(): boolean {
  const { time } = CharData;
  const isClosed = PalaceData.inst.TreasureState(KINGS_TREASURE, time) === TreasureStage.CLOSED;
  return isKing() && isClosed && !isPalaceTreasureNoOpen(time);
}

/**
 * Whether the king cannot open his treasure now: on days with a world boss on the field map, he must wait until the
 * boss and its treasure are gone.
 */
export function isPalaceTreasureNoOpen(time: number): boolean {
  if (WorldBossData.inst.worldBossOpenId !== WorldBossData.RMAPBoss) return false;
  const [hour, minute] = TemplateReader.getGameConfig(Setting.BOSS_COMES).split(':');
  const bossComes = TimeUtil.getAppointTime(time, hour, minute);
  if (time < bossComes - numberSetting(Setting.BARRED_BEFORE_BOSS)) return false;
  const isBossThere = !!getMarchingDataByUid(BOSS_TEAM, 0);
  return isBossThere || PalaceData.inst.TreasureState(BOSS_TREASURE, time) !== TreasureStage.OVER;
}
