import { GameDataConfig } from '../../../core/GameDataConfig';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { Callback } from '../../../engine/Callback';
import type { PointerInfo } from '../../../engine/Input';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import type { ItemViewInfoPopup } from '../../../ui/widgets/ItemViewInfoPopup';
import { CampData } from '../../troops/CampData';
import { HeroData } from '../../heroes/HeroData';
import { press } from '../shared/press';
import { LevelBadge } from '../shared/skillCell';
import { showSkillGrade } from '../shared/troopSkills';
import type { HeroTrainUpgradeData } from './HeroTrainUpgradeData';

// Draws the skills in the window about an upgraded hero or troop type: those that the upgrade has unlocked, or the one
// that it has awakened. An awakened skill is a stronger form of a skill, with an id of its own.

type UpgradeView = UiOf<'Hero3/com_upgrade_new'>;
type SkillSlot = UiOf<'Common/skill_slot'>;

/** Ends of the names of the children that show an unlocked skill: alone, or as one of two. */
const ONLY_SKILL = '';
const FIRST_OF_TWO = '4';
const SECOND_OF_TWO = '1';
type Place = typeof ONLY_SKILL | typeof FIRST_OF_TWO | typeof SECOND_OF_TWO;

/** Page of a skill slot's "c_name" that shows the name. */
const WITH_NAME = 1;

/** Shows what the upgrade has unlocked, if anything: a battle skill, a skill for stationed heroes, or both. */
export function showUnlockedSkills(
  view: UpgradeView,
  { datatype: isTroop, skillID: battleSkill, skillSID: stationedSkill }: HeroTrainUpgradeData,
): void {
  if (battleSkill && stationedSkill) {
    showSkill(view, FIRST_OF_TWO, ComSlot.SKILL, battleSkill);
    showSkill(view, SECOND_OF_TWO, ComSlot.SKILLS, stationedSkill);
  } else if (battleSkill) showSkill(view, ONLY_SKILL, isTroop ? ComSlot.A_SKILLS : ComSlot.SKILL, battleSkill);
  else if (stationedSkill) showSkill(view, ONLY_SKILL, ComSlot.SKILLS, stationedSkill);
}

/** Shows an unlocked skill. `place` is the end of the names of the children that show it. */
function showSkill(view: UpgradeView, place: Place, kind: number, id: number): void {
  const slot = view.getChild(`com_skill${place}`);
  ComSlot.setComSlot(slot, `${kind}:${id}:0`).setOnClick(false);
  slot.setPage('c_lv', LevelBadge.HIDDEN);
  // Only skills of troop types have a grade.
  if (kind === ComSlot.A_SKILLS) showSkillGrade(slot.getChild('text_quality'), id);
  else slot.getChild('text_quality').text = '';
  const { name, description } = describeSkill(kind, id);
  view.getChild(`text_skillname${place}`).text = name;
  view.getChild(`text_skilldesc${place}`).text = description;
}

/** Shows a skill before and after its awakening. A tap describes the tapped form. */
export function showAwakened(
  view: UpgradeView,
  { id: unitId, datatype: isTroop, skillID, skillup: awakenedSkill }: HeroTrainUpgradeData,
): void {
  const kind = isTroop ? ComSlot.A_SKILLS : ComSlot.SKILL;
  // The ids of a hero's skill and of its awakened form always differ by the same number.
  const formerSkill = isTroop ? skillID : awakenedSkill - GameDataConfig.HERO_UP_SKILL;
  for (const [child, skill] of [
    ['com_skill_L', formerSkill],
    ['com_skill_R', awakenedSkill],
  ] as const) {
    const slot: SkillSlot = view.getChild(child);
    const skillAndLevel = `${kind}:${skill}:1`;
    ComSlot.setComSlot(slot, skillAndLevel).setOnClick(false);
    slot.setPage('c_lv', LevelBadge.HIDDEN);
    slot.setPage('c_name', WITH_NAME);
    slot.getChild('text_quality').text = '';
    press(slot, view, (event: PointerInfo) => {
      event.stop();
      openSkillPopup(skillAndLevel, unitId);
    });
  }
}

/** Describes a skill of the hero or troop type `unitId` in a popup. `skillAndLevel` has the form "kind:skill:level". */
function openSkillPopup(skillAndLevel: string, unitId: number): void {
  // "kind:skill:level:mode:place:unit:centred"
  const str = `${skillAndLevel}:0:0:${unitId}:1`;
  const addMask = Callback.of(null, (panel: ItemViewInfoPopup | null) => panel?.isShowTouMing());
  openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str }, addMask);
}

/** Name and description of a skill that heroes, stationed heroes or troops use, at its first level. */
function describeSkill(kind: number, id: number): { name: string; description: string } {
  const nameIn = (table: 'ARMYSKILL' | 'SKILLS' | 'SKILL') =>
    TemplateReader.getTemplateById(TemplateReader[table], id)?.name ?? '';
  switch (kind) {
    case ComSlot.A_SKILLS:
      // `A_SKILLS` are the skills of troops.
      return { name: nameIn('ARMYSKILL'), description: CampData.inst.getactParam(id) };
    case ComSlot.SKILLS:
      // `SKILLS` work while a hero is stationed.
      return { name: nameIn('SKILLS'), description: HeroData.getSkillSDesc(id, 1) };
    default:
      // Heroes use all others in battle.
      return { name: nameIn('SKILL'), description: HeroData.getSkillDesc(id, 1) };
  }
}
