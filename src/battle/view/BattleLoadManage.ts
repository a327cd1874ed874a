import type { BattleData } from '../sim/BattleData';
import { BattleViewLogic } from './BattleViewLogic';
import { BattleConfig } from '../sim/BattleConfig';
import { loader } from '../../engine/Loader';
import { ResConfig } from '../../core/ResConfig';
import { isOnLeft } from './sides';
import { loadFrames } from '../../engine/atlasFrames';

/** Loading priority after that of files that are needed at once, which is 1. */
const NEEDED_SOON = 2;

/** Prepares animations that the battle needs soon, while the units run in. */
export class BattleLoadManage {
  private static instance: BattleLoadManage | null = null;

  static get inst(): BattleLoadManage {
    return (BattleLoadManage.instance ??= new BattleLoadManage());
  }

  /**
   * Prepares the frames for attacks and deaths. Their files are loaded already, but cutting the frames during the first
   * attack would delay it. Also loads the portraits of the heroes, which appear with the names of their skills.
   */
  load(battle: BattleData, _stage = 0): void {
    const heroes = battle.mainUnits.filter(({ type }) => type === BattleConfig.UNIT_TYPE_HERO);
    loader.load(heroes.map(({ defId }) => ({ url: ResConfig.getHeroHeadUrl(defId), priority: NEEDED_SOON })));
    // Units of the same kind and side share their pictures.
    const unitOfEachKind = new Map(battle.mainUnits.map((unit) => [`${unit.type}_${unit.defId}_${unit.isAtt}`, unit]));
    for (const unit of unitOfEachKind.values()) {
      for (const behavior of [BattleConfig.UNIT_BEHAVIOR_ATTACK, BattleConfig.UNIT_BEHAVIOR_DEAD]) {
        const url = ResConfig.getAniUrl(
          unit.defId,
          behavior,
          BattleConfig.DIR_RIGHT,
          BattleViewLogic.getAniType(unit.type, isOnLeft(unit.isAtt)),
        );
        loadFrames(url, undefined, url, NEEDED_SOON);
      }
    }
  }
}
