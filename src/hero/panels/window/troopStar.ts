import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';

const STAR = 1;
const TROOP = 1;

/**
 * Id of the skill that the latest star has opened; 0 for none. If the star has awakened a skill, `skillup` is its new
 * id.
 */
function newSkill({ id, star }: ArmyClassData): { skillID: number; skillup: number } {
  const troops = CampData.inst;
  const skills = troops.getSkill(id);
  if (star < GameDataConfig.HERO_WITHOUT_UPSKILL) {
    const slot =
      troops.getNextStar(star - 1) === star
        ? Number(TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star)?.slotnum)
        : -1;
    return { skillID: skills[slot] ?? 0, skillup: 0 };
  }
  const slot = troops.getNextJXSite(star - 1);
  if (slot === -1 || troops.getNextJXSite(star - 1, 1) !== star) return { skillID: 0, skillup: 0 };
  const base = 100 * Math.floor((skills[slot + 1] ?? 0) / 100);
  return { skillID: base + 1, skillup: base + 2 };
}

/** Opens the window with the gains of a troop type's new star. */
export function showNewStar(troop: ArmyClassData): void {
  const { id, lv, star, armyData, prop: attributes } = troop;
  const { skillID, skillup } = newSkill(troop);
  if (skillID) CampData.inst.campStarSkill[`${id}${skillup || skillID}`] = true;
  GameEventManager.event(GameEventType.HERO_RED_POINT);
  openPanel(PanelManageIdx.HERO_HEROTRAINING_UPDATE, {
    id,
    lv,
    star,
    name: armyData.name ?? '',
    openType: STAR,
    datatype: TROOP,
    attributes,
    skillID,
    skillup,
  });
}
