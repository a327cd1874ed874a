import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiList } from '../../../engine/ui/UiList';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { CampData } from '../../troops/CampData';
import { SKILL_SLOTS } from '../../troops/lockRules';
import { showTroopSkill } from '../shared/troopSkills';
import { press } from '../shared/press';
import { Look, type SkillSlot } from '../shared/skillCell';

type SkillRow = UiOf<'Hero3/refined_skill'>;

/** Pages of the controller "c_tips" of a skill. */
enum SkillMark {
  NONE = 0,
  NEW = 3,
}

/**
 * The skills that refinement has given a troop type. Each has a button that locks it, so that the next refinement does
 * not replace it.
 */
export class RefinedSkills {
  /** Whether the player has locked the skill in each slot. */
  skillLstselect: boolean[] = [];
  private troopId = 0;
  /** Whether new skills are marked. */
  private showsMarks = true;

  /** `onLock` is called when the player has locked or unlocked a skill. */
  constructor(
    private readonly list: UiList,
    private readonly onLock: () => void,
  ) {
    list.itemRenderer = (index: number, row: SkillRow) => this.drawSkill(index, row);
  }

  show(troopId: number, locks: boolean[], { showsMarks }: { showsMarks: boolean }): void {
    this.troopId = troopId;
    this.skillLstselect = locks;
    this.showsMarks = showsMarks;
    this.list.numItems = SKILL_SLOTS;
  }

  /** The skills in the slots; 0 for an empty one. */
  private get skills(): number[] {
    // The first entry of `getSkill` is the normal attack, which is not in a slot.
    return CampData.inst.getSkill(this.troopId).slice(1, SKILL_SLOTS + 1);
  }

  get areAllLocked(): boolean {
    return this.skills.every((skill, i) => !skill || this.skillLstselect[i]);
  }

  /** Draws a skill slot with the button that locks the skill. */
  private drawSkill(index: number, row: SkillRow): void {
    const skill = this.skills[index] ?? 0;
    const lock = row.getChild('btn_lock');
    row.offAll(this);
    row.setPage('c_lock', !!skill);
    lock.selected = this.skillLstselect[index];
    press(lock, this, (event) => {
      event.stop();
      this.skillLstselect[index] = lock.selected;
      this.onLock();
    });
    if (skill) this.showSkill(row, skill);
    else showEmptySlot(row.getChild('comSlot'), index + 1);
  }

  /** Shows a skill, with a mark if it is new. A tap explains the skill and removes the mark. */
  private showSkill(row: SkillRow, skill: number): void {
    const slot = row.getChild('comSlot');
    const str = showTroopSkill(slot, skill);
    // Skills that the troops have got with a new star, until the player taps them.
    const { campStarSkill: unseenSkills } = CampData.inst;
    const troopAndSkill = `${this.troopId}${skill}`;
    slot.setPage('c_tips', this.showsMarks && unseenSkills[troopAndSkill] ? SkillMark.NEW : SkillMark.NONE);
    row.onClick(this, () => {
      if (unseenSkills[troopAndSkill]) {
        delete unseenSkills[troopAndSkill];
        GameEventManager.event(GameEventType.HERO_RED_POINT);
        // Draws the list without the mark.
        this.list.numItems = SKILL_SLOTS;
      }
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str });
    });
  }
}

/** Shows the star that opens a skill slot. */
function showEmptySlot(slot: SkillSlot, slotNumber: number): void {
  const openingStar = CampData.inst.getTipsByIndex(slotNumber);
  ComSlot.clear(slot);
  slot.setPage('c_active', Look.empty);
  slot.setPage('c_name', false);
  slot.setPage('c_tips', SkillMark.NONE);
  slot.getChild('txt_mask').text = TemplateReader.getLanguageById(Text.OPENS_AT_STAR, openingStar);
}
