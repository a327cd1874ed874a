import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig as S } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { inCity } from './inCity';
import { ManorLogic } from '../ManorLogic';
import { ProsperityBonuses, boomRow } from '../territory/ProsperityBonuses';
import { TerritoryTab, territoryLevel, territoryRow } from '../territory/TerritoryTab';

const HELP_TEXT = 9900138;
const EFFECT_TEXT = 702311;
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

/** The text "Effect: 50%". */
function effectText(): string {
  const share = Number(TemplateReader.getTemplateById(TemplateReader.BASEDATA, HOME_SHARE)?.score ?? 0);
  return TemplateReader.getLanguageById2(EFFECT_TEXT, `${Math.round(10_000 * share) / 100}%`);
}

/**
 * Window about the city's levels of prosperity and territory. Prosperity gives all heroes bonuses, and the territory
 * raises these bonuses. `updateProsperity` draws the first tab, `TerritoryTab` the second one.
 *
 * A tap on "Upgrade" sends a request. The server answers with changed attributes of the player, for which
 * `eventAttribute` shows the new level.
 */
export class HomeBoom extends QF_Window<'Home/Combuildboom'> {
  private readonly territoryTab = new TerritoryTab(this.view);
  /** Territory level that the window has shown last. */
  private shownTerritory = 0;
  private readonly bonuses = new ProsperityBonuses(this.view);

  constructor() {
    super('Home/Combuildboom');
    const { view } = this;
    view.getChild('btn_Up').onClick(this, this.onRaiseProsperity);
    view.getChild('btn_go').onClick(this, this.onGo);
    const tip = view.getChild('btn_tip');
    tip.onClick(this, () => explain(HELP_TEXT, tip));
  }

  private get level(): number {
    return CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_LV);
  }

  private get points(): number {
    return CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_EXP);
  }

  /** Opens on the tab about prosperity or, with `tab` 1, on that about the territory. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (!record?.isPanelBack) this.view.getChild('lst_btn').selectedIndex = record?.tab ?? 0;
    this.shownTerritory = territoryLevel();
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
    const hasNewTerritory = this.shownTerritory !== territoryLevel();
    this.shownTerritory = territoryLevel();
    if (hasNewTerritory) openPanel(P.TERRITORY_LEVEL_UP);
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
    const lacksPoints = points < neededPoints;
    const canRise = !!next && !lacksPoints;
    view.getChild('text_lv').text = levelText(level);
    Object.assign(view.getChild('bar_expProgress'), progress);
    view.getChild('btn_Up').enabled = canRise;
    const stateBelowTop = canRise ? Prosperity.READY : Prosperity.MISSING;
    view.setPage('c_state', next ? stateBelowTop : Prosperity.TOP);
    // The button that leads to more points glows, except during the tutorial.
    const glow = view.getChild('n105');
    glow.visible = lacksPoints && !S.GUIDE_ONGOING;
    view.getChild('text_tx').text = effectText();
  }

  /**
   * Called when the player's items have changed. Prosperity upgrades cost no items, so only the tab about the territory
   * is updated.
   */
  protected override belongingsChanged(): void {
    this.updateTerritory();
  }

  private updateTerritory(): void {
    this.territoryTab.update();
    this.showRedDots();
  }

  /** Marks the tabs with a level that the player can raise now, and the button that raises the prosperity. */
  private showRedDots(): void {
    const { view } = this;
    const canProsperityRise = ManorLogic.isHomeBoomRedDot();
    view.getChild('btn_Up').showRedPoint(canProsperityRise);
    const [prosperityTab, territoryTab] = view.getChild('lst_btn').children as UiButton[];
    prosperityTab.showRedPoint(canProsperityRise);
    territoryTab.showRedPoint(ManorLogic.isShowTerritoryRedDot());
  }

  /** Raises the level of prosperity, which also needs a certain player level. */
  private onRaiseProsperity(): void {
    const neededLevel = ManorLogic.playerLevelForBoom(this.level + 1);
    if (CharData.lv >= neededLevel) ManorLogic.sendBoomLevelup();
    else prompt(Text.NEEDED, TemplateReader.getLanguageById2(Text.PLAYER_LEVEL, neededLevel));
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

  /** Shows the bonuses of a level of prosperity. After a new level, they count up from those of `oldLevel`. */
  private updateAttr(oldLevel: number, level = oldLevel): void {
    this.bonuses.updateAttr(territoryRow(territoryLevel())?.rate ?? 0, oldLevel, level);
  }

  /** Closes the window if the player's own level does not allow a higher level of prosperity. */
  private endLevelUp(): void {
    const highestLevel = TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.Buildingboom ?? 0;
    if (this.level >= highestLevel) this.closeInterface();
    else this.update();
  }

  /**
   * Fills the progress bar for `level`, and then once for each higher level that the player has reached. At the end,
   * `endLevelUp` draws the window as it is now.
   */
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
