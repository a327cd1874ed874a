import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SceneType } from '../core/SceneType';
import { splitList, splitPlaces } from '../core/splitList';
import { SysGameConfig as S } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { inCity } from './inCity';
import { ManorLogic } from './ManorLogic';
import { ProsperityBonuses, boomRow } from './ProsperityBonuses';

const HELP_TEXT = 9900138;
const PROGRESS_TEXT = 702310;
const EFFECT_TEXT = 702311;
const NOT_MET_TEXT = 713071;
/** Row of the table `BASEDATA` with the share that the text "Effect: 50%" shows. */
const HOME_SHARE = 46;
const FILL_MS = 300;
const NEXT_LEVEL_MS = 350;
/**
 * Ids of two player attributes that change together with the territory level. The window is redrawn after their changes
 * too.
 */
const TERRITORY_ATTRIBUTES = [20155, 20156];

/** Pages of the controller "c_state" on the tab about prosperity. */
enum Prosperity {
  READY,
  TOP,
  MISSING,
}

/** Pages of the controller "c_state" on the tab about the territory. */
enum Territory {
  MISSING,
  READY,
  TOP,
}

/** The text "Effect: 50%". */
function effectText(): string {
  const share = Number(TemplateReader.getTemplateById(TemplateReader.BASEDATA, HOME_SHARE)?.score ?? 0);
  return TemplateReader.getLanguageById2(EFFECT_TEXT, `${Math.round(10_000 * share) / 100}%`);
}

const territoryRow = (level: number) =>
  TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find((row) => row.lv === level);
const territoryBonus = (level: number) =>
  TemplateReader.getLanguageById2(Text.PROSPERITY_BONUS, `${(territoryRow(level)?.rate ?? 0) / 100}%`);

/** Window with the levels of prosperity and territory, their bonuses and their upgrades. */
export class HomeBoom extends QF_Window<'Home/Combuildboom'> {
  /** Territory level that the window shows. */
  private territory = 0;
  private readonly m_comTerritory = this.view.getChild('n129');
  private readonly bonuses = new ProsperityBonuses(this.view);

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

  /** Opens on the tab about prosperity or, with `tab` 1, on that about the territory. */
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
    const isInCity = ManageBasis.SceneManage.CurrSceneID === SceneType.HOME;
    const hasOpener = !!this.hideHandlerId;
    const icon = isInCity && !hasOpener ? ManageBasis.classes.MainInterface.getBoomIcon() : null;
    if (icon) this.playHideAnim2(0, icon);
    else super.closeInterfaceAndRestore();
  }

  /** Draws both tabs. A new territory level is first celebrated in a window of its own. */
  update(): void {
    if (this.territory !== this.territoryLevel) {
      this.territory = this.territoryLevel;
      openPanel(P.TERRITORY_LEVEL_UP);
    }
    this.updateProsperity();
    this.updateTerritory();
  }

  /**
   * Shows the level of prosperity, and how many points the player has and needs for the next one. Both are counted from
   * the present level: with 120 points, of which this level needed 100, the player has 20.
   */
  private updateProsperity(): void {
    const { view, level } = this;
    const next = boomRow(level + 1);
    const pointsOfLevel = boomRow(level)?.needboom ?? 0;
    const points = this.points - pointsOfLevel;
    // At the top level no points are missing, and the bar is full.
    const neededPoints = next ? next.needboom - pointsOfLevel : points;
    const progress = next ? { max: neededPoints, value: points } : { max: 1, value: 1 };
    const isReady = !!next && points >= neededPoints;
    view.getChild('text_lv').text = levelText(level);
    Object.assign(view.getChild('bar_expProgress'), progress);
    view.getChild('btn_Up').enabled = isReady;
    view.setPage('c_state', pageOf(Prosperity, { hasNext: !!next, isReady }));
    const hintOnGoButton = view.getChild('n105');
    hintOnGoButton.visible = !S.GUIDE_ONGOING && points < neededPoints;
    view.getChild('text_tx').text = effectText();
  }

  /**
   * Called when the player's items have changed. Prosperity upgrades cost no items, so only the tab about the territory
   * is updated.
   */
  protected override belongingsChanged(): void {
    this.updateTerritory();
  }

  /** Shows the territory level, its bonus, and what the next level needs. */
  private updateTerritory(): void {
    const { view, territory, m_comTerritory: tab } = this;
    const next = territoryRow(territory + 1);
    const canRise = ManorLogic.isShowTerritoryRedDot();
    view.getChild('text_ld').text = TemplateReader.getLanguageById2(Text.HOME_TERRITORY_LEVEL, territory);
    tab.setPage('c_state', pageOf(Territory, { hasNext: !!next, isReady: canRise }));
    tab.getChild('text_property').text = territoryBonus(territory);
    tab.getChild('text_property1').text = territoryBonus(territory + 1);
    tab.getChild('lst_unlock').numItems = ManorLogic.getTerritoryLevelupValue().length;
    tab.getChild('lst_things').numItems = splitList(next?.things).length;
    tab.getChild('btn_Up').setPage('c_ani', canRise);
    this.showRedDots(canRise);
  }

  /** Marks the tabs with a level that the player can raise now, and the button that raises the prosperity. */
  private showRedDots(canTerritoryRise: boolean): void {
    const { view } = this;
    const canProsperityRise = ManorLogic.isHomeBoomRedDot();
    view.getChild('btn_Up').showRedPoint(canProsperityRise);
    const [prosperityTab, territoryTab] = view.getChild('lst_btn').children as UiButton[];
    prosperityTab.showRedPoint(canProsperityRise);
    territoryTab.showRedPoint(canTerritoryRise);
  }

  /** Shows a condition for the next territory level, such as "Great Hall level 3" with "2/3". */
  private onRenderCondition(index: number, row: UiOf<'Home/Combuildboom.n129.lst_unlock_item'>): void {
    const { curValue: present, needValue: needed } = ManorLogic.getTerritoryLevelupValue()[index];
    row.setPage('c_text', present >= needed);
    row.getChild('text_1').text = splitPlaces(territoryRow(this.territory + 1)?.desc)[index] ?? '';
    row.getChild('text_2').text = TemplateReader.getLanguageById2(PROGRESS_TEXT, present, needed);
  }

  /** Shows a resource that the next territory level costs. */
  private onRenderThing(index: number, item: UiOf<'Home/Combuildboom.n129.lst_things_item'>): void {
    const cost = splitList(territoryRow(this.territory + 1)?.things)[index];
    const [, resource, amount] = cost.split(':').map(Number);
    const showsCount = false;
    ComSlot.setComSlot(item.getChild('com_slot'), cost, showsCount);
    item.getChild('text_amount').text = ComFunConfig.frameAbridgeColorCurrAndNeed(
      CharData.getResValue(resource),
      amount,
    );
  }

  /** Raises the level of prosperity, which also needs a certain player level. */
  private onRaiseProsperity(): void {
    const neededLevel = ManorLogic.playerLevelForBoom(this.level + 1);
    if (CharData.lv >= neededLevel) ManorLogic.sendBoomLevelup();
    else prompt(Text.NEEDED, TemplateReader.getLanguageById2(Text.PLAYER_LEVEL, neededLevel));
  }

  /** Raises the territory level. If a resource is missing, shows where to get it. */
  private onRaiseTerritory(): void {
    // The column `things` has the form "type:item:amount,…".
    const missing = splitList(territoryRow(this.territory + 1)?.things)
      .map((cost) => cost.split(':').map(Number))
      .map(([, itemID, demandNum]) => ({ itemID, demandNum }))
      .find(({ itemID, demandNum }) => CharData.getResValue(itemID) < demandNum);
    const isConditionMissing = ManorLogic.getTerritoryLevelupValue().some(
      ({ curValue, needValue }) => curValue < needValue,
    );
    if (missing) openPanel(P.COMMON_ITEM_ACCESSPOPUP, missing);
    else if (isConditionMissing) prompt(NOT_MET_TEXT);
    else ManorLogic.sendManorUpGradeManorLv();
  }

  /** Leads the player to the building that he should upgrade next, which brings prosperity. */
  private onGo(): void {
    this.closeInterface();
    inCity(() => GameEventManager.event(E.BUILD_QUEUE_GOTO_BUILD));
  }

  // After a new level

  /** Called when an attribute of the player has changed, for example because he has raised one of the two levels. */
  private eventAttribute({ resID, lastValue, value }: { resID: number; lastValue: number; value: number }): void {
    const isProsperityLevel = resID === S.PLAYER_ATTR_HOME_BOOM_LV;
    const isTerritoryLevel = resID === S.PLAYER_ATTR_TERRITORY_LEVEL;
    const isOtherShownValue = resID === S.PLAYER_ATTR_HOME_BOOM_EXP || TERRITORY_ATTRIBUTES.includes(resID);
    if (!isProsperityLevel && !isTerritoryLevel && !isOtherShownValue) return;
    this.update();
    if (isProsperityLevel) {
      const [oldLevel, newLevel] = [lastValue, value];
      this.updateAttr(oldLevel, newLevel);
      this.playLevelUp(oldLevel + 1);
    } else if (isTerritoryLevel) {
      // The territory level raises the bonuses for the present level of prosperity.
      this.updateAttr(this.level);
    }
  }

  /** Shows the bonuses of a level of prosperity, which have risen from those of `oldLevel`. */
  private updateAttr(oldLevel: number, level = oldLevel): void {
    this.bonuses.updateAttr(territoryRow(this.territory)?.rate ?? 0, oldLevel, level);
  }

  /** Closes the window if the player's own level does not allow a higher level of prosperity. */
  private endLevelUp(): void {
    const highestLevel = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.Buildingboom ?? 0;
    if (this.level >= highestLevel) this.closeInterface();
    else this.update();
  }

  /** Fills the progress bar for `level`, and then once for each higher level that the player has reached. */
  private playLevelUp(level: number): void {
    const isEveryLevelShown = level > this.level;
    if (isEveryLevelShown) {
      this.endLevelUp();
      return;
    }
    this.fillBar(level);
    this.view.getChild('text_lv').text = levelText(level);
    timer.once(NEXT_LEVEL_MS, this, this.playLevelUp, [level + 1]);
  }

  /** Fills the progress bar from 0 with the points that the player has collected since `level`. */
  private fillBar(level: number): void {
    const pointsOfLevel = boomRow(level)?.needboom ?? 0;
    const pointsOfNext = boomRow(level + 1)?.needboom;
    // The highest level has no next one. The bar then has the length of that level's own points.
    const pointsToFill = pointsOfNext === undefined ? pointsOfLevel : pointsOfNext - pointsOfLevel;
    const collectedPoints = this.points - pointsOfLevel;
    const bar = this.view.getChild('bar_expProgress');
    bar.max = pointsToFill;
    bar.value = 0;
    Tween.to(bar, { value: Math.min(pointsToFill, collectedPoints) }, FILL_MS);
  }
}

const levelText = (level: number) => `${TemplateReader.getLanguageById(Text.LEVEL_WORD).trim()} ${level}`;
/** Page for a level that can be raised now (`isReady`), that still needs something, or that is the highest one. */
function pageOf(
  pages: typeof Prosperity | typeof Territory,
  { hasNext, isReady }: { hasNext: boolean; isReady: boolean },
): number {
  if (!hasNext) return pages.TOP;
  return isReady ? pages.READY : pages.MISSING;
}
