import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { GodHeroRankings } from '../../events/GodHeroRankings';
import { CharData } from '../../player/CharData';
import { MailLogic } from '../../social/MailLogic';
import { ResouMapData } from '../ResouMapData';
import {
  ADDITIONAL_FUNCTIONS,
  additionalRows,
  autoTipSeen,
  FIXED_FUNCTIONS,
  FunctionAdditionalID,
  type FunctionRow,
  timeText,
  wantsAutoTip,
} from './functions';

const FOLDING_MS = 300;
/** The features that are always there, in their order. `AUTO`: automatic gathering. */
const [MAIL, SEARCH, SMALL_MAP, AUTO] = FIXED_FUNCTIONS;
/** The features that are always there in the king war, which has no searches and no automatic teams. */
const WAR_FUNCTIONS = [MAIL, SMALL_MAP];
const GIVE_UP_PLOTS = ADDITIONAL_FUNCTIONS[FunctionAdditionalID.OccupiedManage];

/** Pages of the controller `c_tab`, which folds the list. */
enum Fold {
  OPEN,
  FOLDED,
}

/**
 * List of map features in the left part of the interface: mail, search, small map and others. The first ones are always
 * there (`fixedFeatures`), the others only at certain times. The player can fold the list.
 */
export class FeatureList {
  private fixedFeatures: readonly FunctionRow[] = FIXED_FUNCTIONS;
  /** The features after the fixed ones, which are there only at certain times. */
  private FunctionAddTab: FunctionAdditionalID[] = [];
  /**
   * Whether the hint about automatic gathering may appear. Cleared when the player opens this feature, set again when his
   * troop groups change.
   */
  private isShowAutoTips = true;
  /** Whether there were legendary heroes at the last update. */
  private isGodHeroOpen = false;

  /** `giveUpPlots`: starts the mode in which the player gives up plots. */
  constructor(
    private readonly view: UiOf<'MainInterface/MainInterface_RMapLeft.com_function'>,
    private readonly giveUpPlots: () => void,
  ) {
    view.getChild('list_function').setRenderer(this, this.showFunction);
    view.getChild('btn_tab').onClick(this, this.fold, [Fold.FOLDED]);
    view.getChild('btn_tab2').onClick(this, this.fold, [Fold.OPEN]);
  }

  get list() {
    return this.view.getChild('list_function');
  }

  /** Lists the features that the player has now. */
  update(isTreasureMap: boolean): void {
    this.view.setPage('c_searchani', ResouMapData.RMapHuntable());
    this.fixedFeatures = isTreasureMap ? FIXED_FUNCTIONS : WAR_FUNCTIONS;
    this.FunctionAddTab = isTreasureMap ? additionalRows() : [];
    this.list.numItems = this.fixedFeatures.length + this.FunctionAddTab.length;
    this.showHints();

    // When legendary heroes appear, requests their ranking once. Later pushes contain only its changes.
    const areHeroesThere = ResouMapData.isGodHeroOpen() !== 0;
    if (areHeroesThere && !this.isGodHeroOpen) GodHeroRankings.sendUpdateGodHeroRank();
    this.isGodHeroOpen = areHeroesThere;
  }

  /** Called when the player's troop groups or their automatic orders have changed. */
  groupsChanged(): void {
    this.isShowAutoTips = true;
    this.redraw();
    this.showHints();
  }

  /** Draws the rows again, because their countdowns and red dots have changed. */
  redraw(): void {
    const { list } = this;
    // eslint-disable-next-line no-self-assign
    list.numItems = list.numItems;
  }

  /** Shows the hint about automatic gathering. While the list is folded, its button shows the red dot of the mail. */
  private showHints(): void {
    this.view.getChild('com_tips2').visible =
      this.fixedFeatures.includes(AUTO) && this.isShowAutoTips && wantsAutoTip();
    const isFolded = this.view.getController('c_tab').selectedIndex === Fold.FOLDED;
    this.view.getChild('btn_tab2').showRedPoint(isFolded && MailLogic.isShowRedDot(), 2, 0, 30);
  }

  /** Folds or unfolds the list. During the animation, other classes measure the list every frame. */
  private fold(page: Fold): void {
    this.view.setPage('c_tab', page);
    this.showHints();
    const measure = () => GameEventManager.event(E.RMAP_CHANGE_UI, [true]);
    timer.frameLoop(1, this, measure);
    timer.once(FOLDING_MS, this, () => timer.clear(this, measure));
  }

  /** Draws a map feature, with a countdown and a red dot if it has them. */
  private showFunction(index: number, row: UiOf<'MainInterface/rmap_function'>): void {
    const { fixedFeatures, FunctionAddTab: additionalFeatures } = this;
    // The additional features have the rows after the fixed ones.
    const feature = fixedFeatures[index] ?? ADDITIONAL_FUNCTIONS[additionalFeatures[index - fixedFeatures.length]];
    const { title, icon, isRed: hasRedDot, left: secondsLeftAt } = feature;
    row.name = icon;
    row.getChild('title').text = TemplateReader.getLanguageById(title);
    row.icon = ResConfig.getFunctionOpenIcon(icon);
    row.setPage('c_ani', false);
    row.setPage('c_time', !!secondsLeftAt);
    if (secondsLeftAt) row.getChild('text_time').text = timeText(secondsLeftAt(CharData.time));
    row.getChild('com_redTips').visible = hasRedDot?.() ?? false;
    row.offAll(this);
    row.onClick(this, this.openFeature, [feature]);
  }

  private openFeature(feature: FunctionRow): void {
    if (feature === AUTO) {
      autoTipSeen();
      this.isShowAutoTips = false;
      this.showHints();
    }
    if (feature === GIVE_UP_PLOTS) this.giveUpPlots();
    feature.click();
  }

  /** The row to which a name of the main interface refers; undefined for other names. */
  rowNamed(name: string): UiObject | null | undefined {
    const { fixedFeatures, list } = this;
    const rowsByName: Record<string, number> = {
      btn_msg: fixedFeatures.indexOf(MAIL),
      btn_Explore: fixedFeatures.indexOf(SEARCH),
      btn_add: fixedFeatures.indexOf(AUTO),
      // The help is always the last row.
      playHelp: list.numItems - 1,
    };
    return name in rowsByName ? list.rowAt(rowsByName[name]) : undefined;
  }
}
