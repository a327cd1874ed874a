import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { skillBase, ordinarySkill, awakenedSkill, nextAwakeningStar } from '../shared/troopSkills';

// Values of `openType` and `datatype` for the window that shows gains.
const FOR_STAR = 1;
const FOR_TROOPS = 1;

interface NewSkill {
  /** Id of the skill that a star has opened or awakened; 0 for none. */
  skillID: number;
  /** Id of the awakened form; 0 if the skill has not been awakened. */
  skillup: number;
}

/** The skill that the latest star has opened or awakened. */
function newSkill(troop: ArmyClassData): NewSkill {
  const canAwaken = troop.star >= GameDataConfig.HERO_WITHOUT_UPSKILL;
  return canAwaken ? awakenedByStar(troop) : { skillID: openedByStar(troop), skillup: 0 };
}

function openedByStar({ id, star }: ArmyClassData): number {
  const opensSlot = CampData.inst.getNextStar(star - 1) === star;
  if (!opensSlot) return 0;
  const slot = Number(TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star)?.slotnum);
  return CampData.inst.getSkill(id)[slot] ?? 0;
}

function awakenedByStar({ id, star }: ArmyClassData): NewSkill {
  const slot = CampData.inst.getNextJXSite(star - 1);
  const awakensSkill = slot !== -1 && nextAwakeningStar(star - 1) === star;
  if (!awakensSkill) return { skillID: 0, skillup: 0 };
  // The first entry of `getSkill` is the normal attack.
  const base = skillBase(CampData.inst.getSkill(id)[slot + 1] ?? 0);
  return { skillID: ordinarySkill(base), skillup: awakenedSkill(base) };
}

/** Opens the window with the gains of a troop type's new star, and marks a new skill on the refinement page. */
export function showNewStar(troop: ArmyClassData): void {
  const { id, lv, star, armyData, prop: attributes } = troop;
  const { skillID, skillup } = newSkill(troop);
  // The awakened form of a skill has an id of its own.
  const markedSkill = skillup || skillID;
  if (markedSkill) CampData.inst.campStarSkill[`${id}${markedSkill}`] = true;
  GameEventManager.event(GameEventType.HERO_RED_POINT);
  openPanel(PanelManageIdx.HERO_HEROTRAINING_UPDATE, {
    id,
    lv,
    star,
    name: armyData.name ?? '',
    openType: FOR_STAR,
    datatype: FOR_TROOPS,
    attributes,
    skillID,
    skillup,
  });
}
