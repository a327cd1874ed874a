import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { readProps } from '../core/readProps';
import { SceneType } from '../core/SceneType';
import { splitList, splitPlaces } from '../core/splitList';
import { SysGameConfig as S } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Ease } from '../engine/Ease';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { ComSlot } from '../ui/widgets/ComSlot';
import { inCity } from './inCity';
import { ManorLogic } from './ManorLogic';
import { withTerritory } from './rules';

const HELP_TEXT = 9900138;
const GAIN_TEXT = 702243;
const PROGRESS_TEXT = 702310;
const EFFECT_TEXT = 702311;
const NOT_MET_TEXT = 713071;
const HOME_SHARE = 46;
const COUNT_UP_MS = 300;
const NEXT_LEVEL_MS = 350;
/**
 * Ids of two player attributes that change together with the territory level. The window is redrawn after their changes
 * too.
 */
const TERRITORY_ATTRIBUTES = [20155, 20156];

/** Pages of the controller "c_state" on the tab about prosperity. */
const READY = 0;
const TOP = 1;
const MISSING = 2;
enum Territory {
  MISSING,
  READY,
  TOP,
}

const boomRow = (level: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, level);
const territoryRow = (level: number) =>
  TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find((row) => row.lv === level);
const territoryBonus = (level: number) =>
  TemplateReader.getLanguageById2(Text.PROSPERITY_BONUS, `${(territoryRow(level)?.rate ?? 0) / 100}%`);

/** Window with the levels of prosperity and territory, their bonuses and their upgrades. */
export class HomeBoom extends QF_Window<'Home/Combuildboom'> {
  private territory = 0;
  private readonly m_comTerritory = this.view.getChild('n129');

  constructor() {
    super('Home/Combuildboom');
    const { view, m_comTerritory } = this;
    view.getChild('btn_Up').onClick(this, this.onRaiseProsperity);
    view.getChild('btn_go').onClick(this, this.onGo);
    const tip = view.getChild('btn_tip');
    tip.onClick(this, () => explain(HELP_TEXT, tip));
    m_comTerritory.getChild('btn_Up').onClick(this, this.onRaiseTerritory);
    m_comTerritory.getChild('lst_unlock').setRenderer(this, this.onRenderCondition);
    m_comTerritory.getChild('lst_things').setRenderer(this, this.onRenderThing);
  }

  private get level(): number {
    return CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_LV);
  }

  private get points(): number {
    return CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_EXP);
  }

  private get territoryLevel(): number {
    return CharData.getBaseAttr(S.PLAYER_ATTR_TERRITORY_LEVEL);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (!record?.isPanelBack) this.view.getChild('lst_btn').selectedIndex = record?.tab ?? 0;
    this.territory = this.territoryLevel;
    GameEventManager.on(E.PLAYER_ATTR_UPDATE_SPECIFY, this, this.eventAttribute);
    this.update();
    this.updateAttr(this.level);
    return true;
  }

  /**
   * In the city, the closing window shrinks into its icon. It closes without this animation if the window that has
   * opened it appears again.
   */
  override closeInterfaceAndRestore(): void {
    const isAtHome = ManageBasis.SceneManage.CurrSceneID === SceneType.HOME;
    const icon = isAtHome && !this.hideHandlerId ? ManageBasis.classes.MainInterface.getBoomIcon() : null;
    if (icon) this.playHideAnim2(0, icon);
    else super.closeInterfaceAndRestore();
  }

  update(): void {
    const { view, level, points } = this;
    if (this.territory !== this.territoryLevel) {
      this.territory = this.territoryLevel;
      openPanel(P.TERRITORY_LEVEL_UP);
    }
    const now = boomRow(level);
    const next = boomRow(level + 1);
    const value = points - (now?.needboom ?? 0);
    const max = next ? next.needboom - (now?.needboom ?? 0) : value;
    const isReady = !!next && value >= max;
    view.getChild('text_lv').text = levelText(level);
    Object.assign(view.getChild('bar_expProgress'), next ? { max, value } : { max: 1, value: 1 });
    view.getChild('btn_Up').enabled = isReady;
    view.setPage('c_state', !next ? TOP : isReady ? READY : MISSING);
    view.getChild('n105').visible = !S.GUIDE_ONGOING && value < max;
    const score = Number(TemplateReader.getTemplateById(TemplateReader.BASEDATA, HOME_SHARE)?.score ?? 0);
    view.getChild('text_tx').text = TemplateReader.getLanguageById2(
      EFFECT_TEXT,
      `${Math.round(10_000 * score) / 100}%`,
    );
    this.updateTerritory();
  }

  /**
   * Called when the player's items have changed. Prosperity upgrades cost no items, so only the tab about the territory
   * is updated.
   */
  protected override belongingsChanged(): void {
    this.updateTerritory();
  }

  private updateTerritory(): void {
    const { view, territory, m_comTerritory: page } = this;
    const next = territoryRow(territory + 1);
    const isReady = ManorLogic.isShowTerritoryRedDot();
    view.getChild('text_ld').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, territory);
    page.setPage('c_state', !next ? Territory.TOP : isReady ? Territory.READY : Territory.MISSING);
    page.getChild('text_property').text = territoryBonus(territory);
    page.getChild('text_property1').text = territoryBonus(territory + 1);
    page.getChild('lst_unlock').numItems = ManorLogic.getTerritoryLevelupValue().length;
    page.getChild('lst_things').numItems = splitList(next?.things).length;
    page.getChild('btn_Up').setPage('c_ani', isReady);
    const isBoomReady = ManorLogic.isHomeBoomRedDot();
    view.getChild('btn_Up').showRedPoint(isBoomReady);
    [isBoomReady, isReady].forEach((red, tab) =>
      (view.getChild('lst_btn').getChildAt(tab) as UiButton).showRedPoint(red),
    );
  }

  private onRenderCondition(index: number, row: UiOf<'Home/Combuildboom.n129.lst_unlock_item'>): void {
    const { curValue, needValue } = ManorLogic.getTerritoryLevelupValue()[index];
    row.setPage('c_text', curValue >= needValue);
    row.getChild('text_1').text = splitPlaces(territoryRow(this.territory + 1)?.desc)[index] ?? '';
    row.getChild('text_2').text = TemplateReader.getLanguageById2(PROGRESS_TEXT, curValue, needValue);
  }

  private onRenderThing(index: number, slot: UiOf<'Common/Com_Slot_Default'>): void {
    const thing = splitList(territoryRow(this.territory + 1)?.things)[index];
    const [, id, count] = thing.split(':').map(Number);
    ComSlot.setComSlot(slot, thing);
    slot.getChild('text_num').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.getResValue(id), count);
  }

  private onRaiseProsperity(): void {
    const needed = ManorLogic.playerLevelForBoom(this.level + 1);
    if (CharData.lv < needed) prompt(Text.NEEDED, TemplateReader.getLanguageById2(Text.PLAYER_LEVEL, needed));
    else ManorLogic.sendBoomLevelup();
  }

  private onRaiseTerritory(): void {
    const missing = splitList(territoryRow(this.territory + 1)?.things)
      .map((thing) => thing.split(':').map(Number))
      .find(([, id, count]) => CharData.getResValue(id) < count);
    if (missing) openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: missing[1], demandNum: missing[2] });
    else if (ManorLogic.getTerritoryLevelupValue().some(({ curValue, needValue }) => curValue < needValue))
      prompt(NOT_MET_TEXT);
    else ManorLogic.sendManorUpGradeManorLv();
  }

  private onGo(): void {
    this.closeInterface();
    inCity(() => GameEventManager.event(E.BUILD_QUEUE_GOTO_BUILD));
  }

  // Bonuses and level-up animation

  private eventAttribute({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    const isLevel = resID === S.PLAYER_ATTR_HOME_BOOM_LV;
    const isTerritory = resID === S.PLAYER_ATTR_TERRITORY_LEVEL;
    if (!isLevel && !isTerritory && resID !== S.PLAYER_ATTR_HOME_BOOM_EXP && !TERRITORY_ATTRIBUTES.includes(resID))
      return;
    this.update();
    if (isLevel) {
      this.updateAttr(lastValue, value);
      this.playLevelUp(lastValue + 1);
    } else if (isTerritory) {
      this.updateAttr(this.level);
    }
  }

  /**
   * Shows the bonuses of level `from`. Bonuses that are higher at level `to` count up, and their gains appear as
   * floating text.
   */
  private updateAttr(from: number, to = from): void {
    const [before, after] = [from, to].map((level) => readProps(boomRow(level)?.prop));
    const rate = territoryRow(this.territory)?.rate ?? 0;
    const gains: string[] = [];
    before.forEach((prop, i) => {
      const next = after[i] ?? prop;
      const pair = this.textsOf(prop.key);
      if (!pair) return;
      const name = TemplateReader.getPropertyToName(prop.key);
      const flat = withTerritory(prop.flat, rate);
      const nextFlat = withTerritory(next.flat, rate);
      countUp(pair[0], flat, nextFlat, String);
      countUp(pair[1], prop.share, next.share, (share) => `${share / 100}%`);
      if (nextFlat > flat) gains.push(`${name}${TemplateReader.getLanguageById(GAIN_TEXT)}${nextFlat - flat}`);
      if (next.share > prop.share)
        gains.push(`${name}${TemplateReader.getLanguageById(GAIN_TEXT)}${(next.share - prop.share) / 100}%`);
    });
    if (!gains.length) return;
    const { x, y } = this.view.getChild('gra_xy').localToStage();
    CommonLabelController.addController({
      strConName: 'Com_FloatText',
      strTxName: 'fadeIn',
      x,
      y,
      mapParam: { aryItem: gains.map((des) => ({ des, moveType: 0 })) },
    });
  }

  private textsOf(key: string): [UiObject, UiObject] | null {
    const { view } = this;
    if (key === D.PROPENTY_TYPE_ATK) return [view.getChild('text_atkdes1'), view.getChild('text_atkdes2')];
    if (key === D.PROPENTY_TYPE_DEF) return [view.getChild('text_defenddes1'), view.getChild('text_defenddes2')];
    return key === D.PROPENTY_TYPE_MAXHP ? [view.getChild('text_blooddes1'), view.getChild('text_blooddes2')] : null;
  }

  /** Fills the progress bar once for each level gained. */
  private playLevelUp(level: number): void {
    if (level > this.level) {
      const highestLevel = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.Buildingboom ?? 0;
      if (this.level >= highestLevel) this.closeInterface();
      else this.update();
      return;
    }
    const now = boomRow(level)?.needboom ?? 0;
    const next = boomRow(level + 1)?.needboom;
    const bar = this.view.getChild('bar_expProgress');
    const max = next === undefined ? now : next - now;
    bar.max = max;
    bar.value = 0;
    Tween.to(bar, { value: Math.min(max, this.points - now) }, COUNT_UP_MS);
    this.view.getChild('text_lv').text = levelText(level);
    timer.once(NEXT_LEVEL_MS, this, this.playLevelUp, [level + 1]);
  }
}

const levelText = (level: number) => `${TemplateReader.getLanguageById(Text.LEVEL_WORD).trim()} ${level}`;

function countUp(text: UiObject, from: number, to: number, show: (value: number) => string): void {
  text.text = show(from);
  if (to <= from) return;
  const shown = { value: from };
  Tween.to(shown, { value: to }, COUNT_UP_MS, Ease.linear).onUpdate = () => {
    if (!text.isDisposed) text.text = show(Math.floor(shown.value));
  };
}
