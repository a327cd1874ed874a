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
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showSource } from '../../../ui/widgets/costLine';
import type { ArmyClassData } from '../../troops/ArmyClassData';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { readLocks, shareLocks } from '../../troops/sharedLocks';
import { RefinedSkills } from './RefinedSkills';
import { showGrade } from '../shared/troopSkills';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const HELP_TEXT = 9900145;
const OPENS_AT_TEXT = 212066;
const ALL_LOCKED_TEXT = 212129;
const AT_MOST_TEXT = 105278;
const LOW_GRADE_TEXT = 205003;
const DO_NOT_LOCK_TEXT = 105461;
/** The lowest grade of a refined value that the player can lock without a warning. */
const WORTH_LOCKING = 2;

/** The refined values, in the order in which the server counts them. */
const VALUES = [
  { row: 'com_atk', title: Text.ATTACK, value: 'patk', most: 'patk' },
  { row: 'com_def', title: Text.DEFENCE, value: 'pdef', most: 'pdef' },
  { row: 'com_hp', title: Text.HEALTH, value: 'pmaxhp', most: 'pmaxhp' },
  { row: 'com_hit', title: Text.ACCURACY, value: 'mhit', most: 'phit' },
  { row: 'com_crit', title: Text.CRITICAL, value: 'mcrit', most: 'pcrit' },
] as const;

/**
 * Page for refinement, which gives a troop type new random values (such as attack) and skills, for items.
 * `updataXiLian` requests a refinement. After the reply, `setData` shows the new values.
 *
 * The player can lock values and skills that must not change; each lock raises the price. A lock is a selected button.
 * After each change, `saveLocks` stores the locks and `xilianNeed` shows the new price.
 */
export class CampUI_Refresh extends Page<'Hero3/com_ArmyWash'> {
  /** The shown troop type. */
  private _AmyAttribute!: ArmyClassData;
  /** The list of its skills, with the player's locks in `skillLstselect`. */
  private readonly skills = new RefinedSkills(this.view.getChild('lst_skill'), () => {
    this.saveLocks();
    this.xilianNeed();
  });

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
    view.getChild('text_refreshmoney').onClick(this, () => {
      const item = GameDataConfig.ARMY_XILIAN_ITEM;
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, {
        str: [ComSlot.ITEM, item, CharData.getResValue(item)].join(':'),
      });
    });
  }

  /**
   * Shows what refinement has given a troop type, with the player's locks, the refinement level and the price. Just
   * after a refinement, `RefreshType` is 1: new skills then have no marks.
   */
  setData(troop: ArmyClassData = this._AmyAttribute, RefreshType: number | boolean = 0): void {
    const { view } = this;
    this._AmyAttribute = troop;
    CampData.inst.getHeroNameCom(troop, view.getChild('com_heroname'));

    // The locks of the values, followed by those of the skills.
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
    this.skills.show(troop.id, locks.slice(VALUES.length), { showsMarks: !RefreshType });

    this.getXiLian();
    view.setPage('c_open', this.isOpen);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, CampData.WashStar);
    this.refreshItem();
  }

  /**
   * Called when the locks or the player's items have changed: shows the price and the red dot. Also stores the locks,
   * because the server may not have those of this device yet.
   */
  refreshItem(): void {
    const { _AmyAttribute: troop, view } = this;
    this.saveLocks();
    this.xilianNeed();
    // At the first star with refinement, only the tab has a red dot.
    const mayHaveRedDot = troop.star > CampData.WashStar;
    view.getChild('btn_XiLian').showRedPoint(mayHaveRedDot && CampData.inst.isCanUpRfresh(troop));
    GameEventManager.event(GameEventType.CAMP_CLICK_LOCK);
  }

  /** Whether the troops have the star that unlocks refinement. */
  private get isOpen(): boolean {
    return this._AmyAttribute.star >= CampData.WashStar;
  }

  // Locks of values and skills

  /** Whether the player has locked each value. */
  private get valueLocks(): boolean[] {
    return VALUES.map(({ row }) => this.view.getChild(row).getChild('btn_lock').selected);
  }

  /** Stores the locks on this device and on the server. */
  private saveLocks(): void {
    const { _AmyAttribute: troop, valueLocks } = this;
    const { skillLstselect: skillLocks } = this.skills;
    // Texts such as "1,0,0", with 1 for a locked value or skill.
    const valuesText = CampData.inst.rememberXL(troop, ...valueLocks);
    const skillsText = CampData.inst.setlockSkill(skillLocks);
    GameLocalStorage.setItem(`army${troop.id}`, valuesText);
    GameLocalStorage.setItem(`armyskill${troop.id}`, skillsText);
    shareLocks(troop.id, [...valueLocks, ...skillLocks]);
  }

  /** Price of a refinement, which rises with the number of locks. */
  private get price(): number {
    return CampData.inst.getRightPrice([...this.valueLocks, ...this.skills.skillLstselect].filter(Boolean).length);
  }

  /** Shows the price, and how many of the needed items the player has. */
  private xilianNeed(): void {
    const item = GameDataConfig.ARMY_XILIAN_ITEM;
    const cost = this.view.getChild('text_refreshmoney');
    cost.icon = ResConfig.getUItemIconUrl(item);
    cost.title = ` ${ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(item), this.price)} `;
  }

  /** Despite its name, called when the player has locked or unlocked the value `index`. */
  getPrice(index: number): void {
    this.warnOfLowGrade(index);
    this.refreshItem();
  }

  /**
   * Asks whether the player really wants to keep a low value that he has just locked. Refinement, which gives the
   * troops new random values, does not change locked ones.
   */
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

  /**
   * Called when the player taps the button for refinement: requests it. Asks first if a value that is already at its
   * highest is not locked and would be lost.
   */
  private updataXiLian(): void {
    // `cantRfresh` is true while the player waits for the result of a refinement.
    if (!this.isOpen || CampData.inst.cantRfresh) return;
    const areAllLocked = this.valueLocks.every(Boolean) && this.skills.areAllLocked;
    if (areAllLocked) {
      prompt(ALL_LOCKED_TEXT);
      return;
    }
    const item = GameDataConfig.ARMY_XILIAN_ITEM;
    this.saveLocks();
    if (this.price > CharData.getResValue(item)) {
      showSource(`${ComSlot.ITEM}:${item}`, false);
      return;
    }

    const { _AmyAttribute: troop, valueLocks } = this;
    const { skillLstselect: skillLocks } = this.skills;
    const send = () => {
      if (!CampData.inst.cantRfresh) CampLogic.sendBarrackRefinementSoldier({ id: troop.id }, valueLocks, skillLocks);
    };
    const losesHighestValue = VALUES.some(
      ({ value, most }, i) => !valueLocks[i] && troop[value] >= Number(troop.armyData[most]),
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
