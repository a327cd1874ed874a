import { BattleType } from '../../core/BattleType';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { TemplateReader } from '../../core/TemplateReader';

/** Fills in the title of a battle type: for campaign battles the city, for other modes the number of the stage. */
export function getTitleStr(title: string, type: number, instId: number): string {
  const fill = (...values: unknown[]) => TemplateReader.formate2(title, values);
  const map = ManageBasis.classes.WorldMapData;
  switch (type) {
    case BattleType.COMBAT_TYPE_ZX:
    case BattleType.COMBAT_TYPE_YXZ: {
      const city = map?.getCityIdByInstanceID(instId) ?? 0;
      const stageOfCity = instId % 100;
      return fill(cityName(city), stageOfCity, map?.getCityFBTM(city).length ?? 0);
    }
    case BattleType.COMBAT_TYPE_FB_YXSL: {
      // 203 is stage 3 of chapter 2.
      const chapter = Math.floor(instId / 100);
      return fill(chapter, instId % 100);
    }
    // Stages of this mode are counted from 0.
    case BattleType.COMBAT_TYPE_FB_YXYZ:
      return fill(instId + 1);
    case BattleType.COMBAT_TYPE_FB_WJSL:
    case BattleType.COMBAT_TYPE_SJTZ:
      return fill(instId);
    default:
      return title;
  }
}
