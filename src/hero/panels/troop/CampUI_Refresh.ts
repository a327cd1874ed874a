import { explain } from '../../../core/explain';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { GameLocalStorage } from '../../../core/GameLocalStorage';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { SKILL_SLOTS } from '../../troops/lockRules';
import { readLocks, shareLocks } from '../../troops/sharedLocks';
import { showGrade, showTroopSkill } from '../shared/troopSkills';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { press } from '../shared/press';
import { Look, type SkillSlot } from '../shared/skillCell';

type SkillRow = UiOf<'Hero3/refined_skill'>;

const HELP_TEXT = 9900145;
const OPENS_AT_TEXT = 212066;
const ALL_LOCKED_TEXT = 212129;
const AT_MOST_TEXT = 105278;
const LOW_GRADE_TEXT = 205003;
const DO_NOT_LOCK_TEXT = 105461;
/** The lowest grade of a refined value that the player can lock without a warning. */
const WORTH_LOCKING = 2;

/** Pages of the controller "c_tips" of a skill. */
enum SkillMark {
  NONE = 0,
  NEW = 3,
}

/** The refined values, in the order in which the server counts them. */
const VALUES = [
  { row: 'com_atk', title: Text.ATTACK, value: 'patk', most: 'patk' },
  { row: 'com_def', title: Text.DEFENCE, value: 'pdef', most: 'pdef' },
  { row: 'com_hp', title: Text.HEALTH, value: 'pmaxhp', most: 'pmaxhp' },
  { row: 'com_hit', title: Text.ACCURACY, value: 'mhit', most: 'phit' },
  { row: 'com_crit', title: Text.CRITICAL, value: 'mcrit', most: 'pcrit' },
] as const;

/**
 * Page for refinement, which gives a troop type new random values (such as attack) and skills, for items. The player
 * can lock values and skills that must not change; each lock raises the price. `updataXiLian` requests a refinement.
 * After the reply, `setData` shows the new values.
 */
export class CampUI_Refresh extends Page<'Hero3/com_ArmyWash'> {
  /** The shown troop type. */
  private _AmyAttribute!: ArmyClassData;
  /** 1 if the shown values come from a refinement that has just been made, else 0. */
  private RefreshType = 0;
  /** Whether the player has locked the skill in each slot. */
  private skillLstselect: boolean[] = [];

  constructor() {
    super('Hero3/com_ArmyWash');
    const { view } = this;
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    view
      .getChild('btn_skill_help')
      .onClick(this, () => openPanel(PanelManageIdx.COMMON_CAMP_REFRESHSKILL, { ID: this._AmyAttribute.id }));
    view.getChild('btn_XiLian').onClick(this, this.updataXiLian);
    VALUES.forEach(({ row }, index) => view.getChild(row).getChild('btn_lock').onClick(this, this.getPrice, [index]));
    view.getChild('lst_skill').itemRenderer = (index: number, row: SkillRow) => this.drawSkill(index, row);
    view.getChild('text_refreshmoney').onClick(this, () => {
      const item = GameDataConfig.ARMY_XILIAN_ITEM;
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: [ComSlot.ITEM, item, CharData.getResValue(item)].join(':'),
      });
    });
  }

  /**
   * Shows what refinement has given a troop type, with the player's locks, the refinement level and the price. Just
   * after a refinement, `refreshType` is 1: new skills then have no marks.
   */
  setData(troop: ArmyClassData = this._AmyAttribute, refreshType: number | boolean = 0): void {
    const { view } = this;
    this._AmyAttribute = troop;
    this.RefreshType = Number(refreshType);
    CampData.inst.getHeroNameCom(troop, view.getChild('com_heroname'));

    const locks = readLocks(troop.id);
    VALUES.forEach(({ row, title, value, most }, index) => {
      const line = view.getChild(row);
      line.getChild('btn_lock').selected = locks[index];
      line.getChild('title').text = TemplateReader.getLanguageById(title);
      // The bar is full at the highest possible value.
      line.getChild('bar_refresh').max = Number(troop.armyData[most]);
      line.getChild('bar_refresh').value = troop[value];
      showGrade(line.getChild('text_quality'), CampData.inst.getQulity(troop[value], troop.armyData, index));
    });
    this.skillLstselect = locks.slice(VALUES.length);
    view.getChild('lst_skill').numItems = SKILL_SLOTS;

    // Shows the refinement level.
    this.getXiLian();
    view.setPage('c_open', this.isOpen);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, CampData.WashStar);
    this.applyLocks();
  }

  refreshItem(): void {
    this.applyLocks();
  }

  private get isOpen(): boolean {
    return this._AmyAttribute.star >= CampData.WashStar;
  }

  // Locks of values and skills

  private get locks(): boolean[] {
    return VALUES.map(({ row }) => this.view.getChild(row).getChild('btn_lock').selected);
  }

  /** Saves the locks on this device and on the server. */
  private saveLocks(): void {
    const { _AmyAttribute: troop, locks: valueLocks, skillLstselect: skillLocks } = this;
    const valuesText = CampData.inst.rememberXL(troop, ...valueLocks);
    const skillsText = CampData.inst.setlockSkill(skillLocks);
    GameLocalStorage.setItem(`army${troop.id}`, valuesText);
    GameLocalStorage.setItem(`armyskill${troop.id}`, skillsText);
    shareLocks(troop.id, [...valueLocks, ...skillLocks]);
  }

  private get lockCount(): number {
    return [...this.locks, ...this.skillLstselect].filter(Boolean).length;
  }

  /** Shows the price of a refinement, which rises with the number of locks. */
  private xilianNeed(): void {
    const item = GameDataConfig.ARMY_XILIAN_ITEM;
    const price = CampData.inst.getRightPrice(this.lockCount);
    const cost = this.view.getChild('text_refreshmoney');
    cost.icon = ResConfig.getUItemIconUrl(item);
    cost.title = ` ${ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(item), price)} `;
  }

  /** Called when the player has locked or unlocked the value `index`. */
  getPrice(index: number): void {
    this.warnOfLowGrade(index);
    this.applyLocks();
  }

  /** Saves the locks, and shows the price and the red dot, which depend on them. */
  private applyLocks(): void {
    const { _AmyAttribute: troop, view } = this;
    this.saveLocks();
    this.xilianNeed();
    view.getChild('btn_XiLian').showRedPoint(troop.star > CampData.WashStar && CampData.inst.isCanUpRfresh(troop));
    GameEventManager.event(GameEventType.CAMP_CLICK_LOCK);
  }

  /** Asks whether the player really wants to keep a low value that he has just locked. */
  private warnOfLowGrade(index: number): void {
    const { _AmyAttribute: troop, view } = this;
    const lock = view.getChild(VALUES[index].row).getChild('btn_lock');
    const asNumber = true;
    const grade = CampData.inst.getQulity(troop[VALUES[index].value], troop.armyData, index, asNumber);
    const isWorthLocking = grade >= WORTH_LOCKING;
    if (!lock.selected || isWorthLocking) return;
    const unlock = () => {
      const isStillShown = this._AmyAttribute.id === troop.id;
      if (!isStillShown) return;
      lock.selected = false;
      this.saveLocks();
      this.xilianNeed();
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(LOW_GRADE_TEXT),
      leftBtn: TemplateReader.getLanguageById(DO_NOT_LOCK_TEXT),
      cancelHandler: Callback.of(this, unlock),
      cantClose: true,
    });
  }

  // List of skills

  /** Draws a skill slot of the troop type, with a button that locks the skill. */
  private drawSkill(index: number, row: SkillRow): void {
    // The first entry of `getSkill` is the normal attack, which is not in a slot.
    const slotNumber = index + 1;
    const skill = CampData.inst.getSkill(this._AmyAttribute.id)[slotNumber] ?? 0;
    const lock = row.getChild('btn_lock');
    row.offAll(this);
    row.setPage('c_lock', !!skill);
    lock.selected = this.skillLstselect[index];
    press(lock, this, (event) => {
      event.stop();
      this.skillLstselect[index] = lock.selected;
      this.saveLocks();
      this.xilianNeed();
    });
    if (skill) this.showSkill(row, skill);
    else showEmptySlot(row.getChild('comSlot'), slotNumber);
  }

  /** Shows a skill, with a mark if it is new. A tap explains the skill and removes the mark. */
  private showSkill(row: SkillRow, skill: number): void {
    const slot = row.getChild('comSlot');
    const str = showTroopSkill(slot, skill);
    // Skills that the troops have got with a new star, until the player taps them.
    const { campStarSkill: unseenSkills } = CampData.inst;
    const troopAndSkill = `${this._AmyAttribute.id}${skill}`;
    // No marks are shown just after a refinement.
    const showsMarks = !this.RefreshType;
    slot.setPage('c_tips', showsMarks && unseenSkills[troopAndSkill] ? SkillMark.NEW : SkillMark.NONE);
    row.onClick(this, () => {
      if (unseenSkills[troopAndSkill]) {
        delete unseenSkills[troopAndSkill];
        GameEventManager.event(GameEventType.HERO_RED_POINT);
        // Draws the list without the mark.
        this.view.getChild('lst_skill').numItems = SKILL_SLOTS;
      }
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str });
    });
  }

  // Refinement level and refinement requests

  /** Shows the refinement level, which all troop types share, and the experience for the next one. */
  private getXiLian(): void {
    const { RefreshLv, RefreshExp, armyRefresh } = CampData.inst;
    const bar = this.view.getChild('bar_xilian');
    const atTop = RefreshLv >= armyRefresh.length;
    this.view.getChild('text_xilian').text = `${RefreshLv} `;
    bar.max = atTop ? 100 : CampData.inst.getRefreshExp(RefreshLv);
    bar.value = atTop ? 100 : RefreshExp;
    if (atTop) bar.getChild('title').text = TemplateReader.getLanguageById(Text.MAX);
  }

  /** Called when the player taps the button that refines the troops. */
  private updataXiLian(): void {
    const isWaitingForResult = CampData.inst.cantRfresh;
    if (!this.isOpen || isWaitingForResult) return;
    if (this.isAllLocked) {
      prompt(ALL_LOCKED_TEXT);
      return;
    }
    const item = GameDataConfig.ARMY_XILIAN_ITEM;
    this.saveLocks();
    this.xilianNeed();
    const price = CampData.inst.getRightPrice(this.lockCount);
    if (price > CharData.getResValue(item)) {
      showSource(`${ComSlot.ITEM}:${item}`, false);
      return;
    }
    this.refine();
  }

  private get isAllLocked(): boolean {
    const skills = CampData.inst.getSkill(this._AmyAttribute.id).slice(1, SKILL_SLOTS + 1);
    return this.locks.every(Boolean) && skills.every((skill, i) => !skill || this.skillLstselect[i]);
  }

  /** Requests new values. Asks first if a value that is already at its highest is not locked and would be lost. */
  private refine(): void {
    const { _AmyAttribute: troop, locks, skillLstselect: skillLocks } = this;
    const send = () => {
      if (!CampData.inst.cantRfresh) CampLogic.sendBarrackRefinementSoldier({ id: troop.id }, locks, skillLocks);
    };
    const losesHighestValue = VALUES.some(
      ({ value, most }, i) => !locks[i] && troop[value] >= Number(troop.armyData[most]),
    );
    if (!losesHighestValue) {
      send();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(AT_MOST_TEXT),
      okHandler: Callback.of(null, send),
      cantClose: true,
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
