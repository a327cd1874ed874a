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
import type { PointerInfo } from '../../../engine/Input';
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

type SkillRow = UiOf<'Hero3/refined_skill'>;

const HELP_TEXT = 9900145;
const OPENS_AT_TEXT = 212066;
const ALL_LOCKED_TEXT = 212129;
const AT_MOST_TEXT = 105278;
const LOW_GRADE_TEXT = 205003;
const DO_NOT_LOCK_TEXT = 105461;
/** The lowest grade of a refined value that the player can lock without a warning. */
const WORTH_LOCKING = 2;
const NEW_SKILL = 3;
const EMPTY = 1;

/** The refined values, in the order in which the server counts them. */
const VALUES = [
  { row: 'com_atk', title: Text.ATTACK, value: 'patk', most: 'patk' },
  { row: 'com_def', title: Text.DEFENCE, value: 'pdef', most: 'pdef' },
  { row: 'com_hp', title: Text.HEALTH, value: 'pmaxhp', most: 'pmaxhp' },
  { row: 'com_hit', title: Text.ACCURACY, value: 'mhit', most: 'phit' },
  { row: 'com_crit', title: Text.CRITICAL, value: 'mcrit', most: 'pcrit' },
] as const;

/**
 * Page for refinement, which gives a troop type new random values and skills. Values and skills that the player has
 * locked do not change.
 */
export class CampUI_Refresh extends Page<'Hero3/com_ArmyWash'> {
  private _AmyAttribute!: ArmyClassData;
  /** 1 if the shown values come from a refinement that has just been made, else 0. */
  private RefreshType = 0;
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
      line.getChild('bar_refresh').max = Number(troop.armyData[most]);
      line.getChild('bar_refresh').value = troop[value];
      showGrade(line.getChild('text_quality'), CampData.inst.getQulity(troop[value], troop.armyData, index));
    });
    this.skillLstselect = locks.slice(VALUES.length);
    view.getChild('lst_skill').numItems = SKILL_SLOTS;
    this.getXiLian();
    view.setPage('c_open', this.isOpen);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, CampData.WashStar);
    this.getPrice();
  }

  refreshItem(): void {
    this.getPrice();
  }

  private get isOpen(): boolean {
    return this._AmyAttribute.star >= CampData.WashStar;
  }

  // Locks of values and skills

  private get locks(): boolean[] {
    return VALUES.map(({ row }) => this.view.getChild(row).getChild('btn_lock').selected);
  }

  /** Saves the locks, shows their price and returns their number. */
  private saveLocks(): number {
    const { _AmyAttribute: troop, locks, skillLstselect } = this;
    GameLocalStorage.setItem(`army${troop.id}`, CampData.inst.rememberXL(troop, ...locks));
    GameLocalStorage.setItem(`armyskill${troop.id}`, CampData.inst.setlockSkill(skillLstselect));
    const all = [...locks, ...skillLstselect];
    shareLocks(troop.id, all);
    const count = all.filter(Boolean).length;
    this.xilianNeed(count);
    return count;
  }

  private xilianNeed(locks: number): void {
    const item = GameDataConfig.ARMY_XILIAN_ITEM;
    const cost = this.view.getChild('text_refreshmoney');
    cost.icon = ResConfig.getUItemIconUrl(item);
    cost.title = ` ${ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(item), CampData.inst.getRightPrice(locks))} `;
  }

  /** `index` names the value whose lock the player has just changed. */
  getPrice(index?: number): void {
    const { _AmyAttribute: troop, view } = this;
    if (index !== undefined) this.warnOfLowGrade(index);
    this.saveLocks();
    view.getChild('btn_XiLian').showRedPoint(troop.star > CampData.WashStar && CampData.inst.isCanUpRfresh(troop));
    GameEventManager.event(GameEventType.CAMP_CLICK_LOCK);
  }

  private warnOfLowGrade(index: number): void {
    const { _AmyAttribute: troop, view } = this;
    const { row, value } = VALUES[index];
    const button = view.getChild(row).getChild('btn_lock');
    if (!button.selected || CampData.inst.getQulity(troop[value], troop.armyData, index, true) >= WORTH_LOCKING) return;
    const cancelHandler = Callback.of(this, () => {
      if (this._AmyAttribute.id !== troop.id) return;
      button.selected = false;
      this.saveLocks();
    });
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(LOW_GRADE_TEXT),
      leftBtn: TemplateReader.getLanguageById(DO_NOT_LOCK_TEXT),
      cancelHandler,
      cantClose: true,
    });
  }

  // List of skills

  private drawSkill(index: number, row: SkillRow): void {
    const { _AmyAttribute: troop } = this;
    const slot = row.getChild('comSlot');
    const skill = CampData.inst.getSkill(troop.id)[index + 1] ?? 0;
    const lock = row.getChild('btn_lock');
    row.offAll(this);
    lock.offAll(this);
    row.setPage('c_lock', skill ? 1 : 0);
    lock.selected = this.skillLstselect[index];
    lock.onClick(this, (event: PointerInfo) => {
      event.stop();
      this.skillLstselect[index] = lock.selected;
      this.saveLocks();
    });
    if (!skill) {
      ComSlot.clear(slot);
      slot.setPage('c_active', EMPTY);
      slot.setPage('c_name', 0);
      slot.setPage('c_tips', 0);
      slot.getChild('txt_mask').text = TemplateReader.getLanguageById(
        Text.OPENS_AT_STAR,
        CampData.inst.getTipsByIndex(index + 1),
      );
      return;
    }
    const str = showTroopSkill(slot, skill);
    const mark = `${troop.id}${skill}`;
    const { campStarSkill } = CampData.inst;
    slot.setPage('c_tips', !this.RefreshType && campStarSkill[mark] ? NEW_SKILL : 0);
    row.onClick(this, () => {
      if (campStarSkill[mark]) {
        delete campStarSkill[mark];
        GameEventManager.event(GameEventType.HERO_RED_POINT);
        this.view.getChild('lst_skill').numItems = SKILL_SLOTS;
      }
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str });
    });
  }

  // Refinement level and refinement requests

  private getXiLian(): void {
    const { RefreshLv, RefreshExp, armyRefresh } = CampData.inst;
    const bar = this.view.getChild('bar_xilian');
    const atTop = RefreshLv >= armyRefresh.length;
    this.view.getChild('text_xilian').text = `${RefreshLv} `;
    bar.max = atTop ? 100 : CampData.inst.getRefreshExp(RefreshLv);
    bar.value = atTop ? 100 : RefreshExp;
    if (atTop) bar.getChild('title').text = TemplateReader.getLanguageById(Text.MAX);
  }

  private updataXiLian(): void {
    const { _AmyAttribute: troop, locks, skillLstselect } = this;
    if (!this.isOpen || CampData.inst.cantRfresh) return;
    const skills = CampData.inst.getSkill(troop.id).slice(1, SKILL_SLOTS + 1);
    if (locks.every(Boolean) && skills.every((skill, i) => !skill || skillLstselect[i])) {
      prompt(ALL_LOCKED_TEXT);
      return;
    }
    const item = GameDataConfig.ARMY_XILIAN_ITEM;
    if (CampData.inst.getRightPrice(this.saveLocks()) > CharData.getResValue(item)) {
      showSource(`${ComSlot.ITEM}:${item}`, false);
      return;
    }
    const send = () => {
      if (!CampData.inst.cantRfresh) CampLogic.sendBarrackRefinementSoldier({ id: troop.id }, locks, skillLstselect);
    };
    if (VALUES.some(({ value, most }, i) => !locks[i] && troop[value] >= Number(troop.armyData[most]))) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(AT_MOST_TEXT),
        okHandler: Callback.of(null, send),
        cantClose: true,
      });
    } else send();
  }
}
