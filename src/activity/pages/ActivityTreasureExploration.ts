import { sendGetReward } from '../claims';
import { BEST_GRADE, chaptersOf, hasSpotsLeft, type Prize, prizesOf } from '../treasurePrizes';
import { chapterOf, getRelChapterId } from '../treasureGround';
import { drawChapterButtons, drawTools } from './treasureTools';
import { canPay } from '../../core/costs';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { canFly, flyRewards } from '../../ui/widgets/flyRewards';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const DIG = Proto.API.ProtoActivity_ActivityGetActivityRewardReq;
const NO_TOOL_TEXT = 105723;
const BEST_FIRST_TEXT = 108507;
const ASK_NEXT_TEXT = 110019;
const HELP_TEXT = 9900193;
const SPOTS = 10;
/** Value of `m_curChapter` that `refresh` replaces by the number of the last open chapter. */
const LAST_OPEN = Infinity;
/** Value of `type` for the window of the treasure hunt that opens its tasks. */
const TASKS = 1;

/** Pages of the controller `c_type` of a spot (place to dig). */
enum Spot {
  CLOSED,
  OPEN,
  DUG,
  BEST,
}

type SpotItem = UiOf<'Welfare/TreasureExploration.com_ground.lst_spots_item'>;

/**
 * The treasure hunt: the player digs for prizes. The page shows the ten spots (places to dig) of one chapter. The best
 * prize of a chapter opens the next one. A spot has a key, which contains its chapter (`getRelChapterId`, `chapterOf`).
 *
 * A tap on a spot calls `dig`, which sends a request. When the reply arrives, `openSpot` plays the digging. At its end,
 * `found` shows the prize. After the best prize, `askForNext` offers to go to the next chapter.
 */
export class ActivityTreasureExploration extends ActivityPage<'Welfare/TreasureExploration'> {
  protected override readonly background = 'camp';
  protected override readonly hero = 1313;
  /** The prizes of all chapters. */
  private prizes: Prize[] = [];
  /** Number of the shown chapter. */
  private m_curChapter = 1;
  /** Key of the spot whose digging is played, from `openSpot` until `found`; otherwise 0. */
  private m_showMapId = 0;
  /** Whether a best prize has opened a chapter that the player has not looked at yet. */
  private nextTreasureRed = false;

  constructor() {
    super('Welfare/TreasureExploration', [GameEventType.RECHARGE_UPDATA]);
    const ground = this.view.getChild('com_ground');
    ground.getChild('btn_left').onClick(this, () => this.go(this.m_curChapter - 1));
    ground.getChild('btn_right').onClick(this, () => this.go(this.m_curChapter + 1));
    ground.getChild('btn_more').onClick(this, () => this.openWindow(PanelManageIdx.ACTIVITY_TREASURE_TASK, TASKS));
    const help = ground.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    const bestPrizes = this.view.getChild('com_prize').getChild('gra_skim');
    bestPrizes.onClick(this, () => this.openWindow(PanelManageIdx.ACTIVITY_TREASURE_BEST, this.m_curChapter));
  }

  /** Opens the last open chapter. */
  override onDisplay(record: ActivityParam): boolean {
    this.m_showMapId = 0;
    this.nextTreasureRed = false;
    this.m_curChapter = LAST_OPEN;
    const isShown = super.onDisplay(record);
    GameEventManager.on(GameEventType.ACTIVITY_TREASURE_UPDATE, this, ({ mapId }) => this.openSpot(mapId));
    return isShown;
  }

  /** Called when the page opens and after each change: draws the current chapter: its best prize and its spots. */
  refresh(activity: ActivityInfo): void {
    this.prizes = prizesOf(activity);
    const { lastOpen, count } = chaptersOf(activity, this.prizes);
    this.m_curChapter = Math.min(this.m_curChapter, lastOpen);
    const seesLastChapter = this.m_curChapter === lastOpen;
    if (seesLastChapter) this.nextTreasureRed = false;

    // The buttons to other chapters have a red dot where the player can dig.
    const ground = this.view.getChild('com_ground');
    const digCost = TemplateReader.getGameConfig(Setting.DIG_COST);
    const canDig = canPay(digCost);
    const openChapters = Array.from({ length: lastOpen }, (_, index) => index + 1);
    const chaptersToDig = canDig ? openChapters.filter((chapter) => hasSpotsLeft(activity, this.prizes, chapter)) : [];
    const { m_curChapter: current, nextTreasureRed: isLastUnseen } = this;
    drawChapterButtons(ground, { current, lastOpen, count, chaptersToDig, isLastUnseen });
    drawTools(ground, activity, digCost);
    const prizesOfChapter = this.prizes.filter(({ chapter }) => chapter === current);
    this.drawBestPrize(activity, prizesOfChapter);

    const list = ground.getChild('lst_spots');
    list.setRenderer(this, (index: number, item: SpotItem) => {
      item.name = `spot_${index + 1}`;
      const spotId = getRelChapterId(current, index + 1);
      this.drawSpot(item, activity, spotId, canDig);
    });
    list.numItems = Math.min(prizesOfChapter.length, SPOTS);
  }

  /** Draws the best prize of the chapter, and whether the player has found it. */
  private drawBestPrize({ mapItem }: ActivityInfo, prizes: readonly Prize[]): void {
    const bestPrize = prizes.find(({ grade }) => grade === BEST_GRADE);
    const area = this.view.getChild('com_prize');
    area.visible = !!bestPrize;
    if (!bestPrize) return;
    const isFound = [...mapItem].some(([spot, { proc: foundPrize }]) => {
      const isInChapter = chapterOf(spot) === this.m_curChapter;
      // While the digging is played, the prize is still a secret.
      const isRevealed = spot !== this.m_showMapId;
      return isInChapter && isRevealed && Number(foundPrize) === bestPrize.id;
    });
    ComSlot.setComSlot(area.getChild('btn_best'), bestPrize.rewards).setOnClick(false).setReceive(isFound);
    area.getChild('text_win').text = itemRow(bestPrize.rewards.split(':')[1])?.name ?? '';
  }

  /** Draws the prize that the player has found at a spot. At other spots, a tap digs. */
  private drawSpot(item: SpotItem, { activityId }: ActivityInfo, spot: number, canDig: boolean): void {
    // `openSpot` draws the spot whose digging is played.
    if (spot === this.m_showMapId) return;
    const prize = this.prizeAt(spot);
    item.offAll(this);
    if (prize) {
      item.setPage('c_type', pageOf(prize));
      ComSlot.setComSlot(item.getChild('btn_reward'), splitList(prize.rewards)[0]);
    } else {
      item.setPage('c_type', canDig ? Spot.OPEN : Spot.CLOSED);
      item.onClick(this, () => this.dig(activityId, spot, canDig));
    }
  }

  /** The prize that the player has found at a spot. */
  private prizeAt(spot: number): Prize | undefined {
    const dugSpot = this.binding.activity?.mapItem.get(spot);
    return dugSpot && this.prizes.find(({ id }) => id === Number(dugSpot.proc));
  }

  private dig(activityId: number, spot: number, hasTool: boolean): void {
    if (this.isBusy) return;
    if (hasTool) sendGetReward(activityId, spot);
    else prompt(NO_TOOL_TEXT);
  }

  /** Whether the digging at a spot is played. */
  private get m_comCD(): boolean {
    return this.m_showMapId > 0;
  }

  /** While a spot is dug or opened, the player can neither dig another one nor change the chapter. */
  private get isBusy(): boolean {
    return this.m_comCD || Requests.isOpen(DIG);
  }

  /** Called when the player has dug at a spot: plays the digging, and then shows the prize there. */
  private openSpot(spot: number): void {
    // The player may have changed the chapter before the reply arrived.
    this.m_curChapter = chapterOf(spot);
    this.m_showMapId = spot;
    // Calls `refresh`, which draws everything except this spot.
    this.binding.refreshView();

    const prize = this.prizeAt(spot);
    const spots = this.view.getChild('com_ground').getChild('lst_spots');
    const item = spots.rowAt(spot - getRelChapterId(this.m_curChapter, 1)) as SpotItem | null;
    if (!prize || !item) {
      this.m_showMapId = 0;
      return;
    }
    item.offAll(this);
    ComSlot.setComSlot(item.getChild('btn_reward'), splitList(prize.rewards)[0]);
    item.setPage('c_type', Spot.OPEN);
    const showPrize = () => {
      item.setPage('c_type', pageOf(prize));
      item.getTransition('ani_open2').play(Callback.of(this, this.found, [prize, item]));
    };
    item.getTransition('ani_open').play(Callback.of(this, showPrize));
  }

  /** Called when the animation of a spot has ended. The best prize also leads to the next chapter. */
  private found({ rewards, grade }: Prize, spot: UiComponent): void {
    this.m_showMapId = 0;
    const foundRewards = splitList(rewards);
    const isBest = grade === BEST_GRADE;
    // If the player has left the page in the meantime, only the reward is shown.
    const isPageOpen = !!this.parent;
    if (isPageOpen && !isBest && canFly(foundRewards)) return flyRewards(foundRewards, () => spot);
    showRewards(foundRewards);
    if (!isPageOpen || !isBest) return;

    this.nextTreasureRed = true;
    this.binding.refreshView();
    // Asks when the player has closed the window with the reward.
    GameEventManager.once(GameEventType.EVENT_SHOW_ACHIEVE, this, this.askForNext);
  }

  /** Asks whether to go on to the chapter that the best prize has opened. */
  private askForNext(): void {
    const { activity } = this.binding;
    if (!activity) return;
    const hasNextChapter = this.m_curChapter < chaptersOf(activity, this.prizes).lastOpen;
    if (!hasNextChapter) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.BZTS_BEST_HAVE,
      content: TemplateReader.getLanguageById(ASK_NEXT_TEXT),
      okHandler: Callback.of(this, () => this.go(this.m_curChapter + 1)),
    });
  }

  /** Shows another chapter, if it is open. The first visit to a new chapter has an animation. */
  private go(chapter: number): void {
    const { activity } = this.binding;
    if (!activity || this.isBusy || chapter < 1) return;
    const { lastOpen } = chaptersOf(activity, this.prizes);
    if (chapter > lastOpen) {
      // The player must find the best prize of the current chapter first.
      prompt(BEST_FIRST_TEXT);
      return;
    }
    this.m_curChapter = chapter;

    // Read before `refresh`, which marks the last chapter as seen.
    const { nextTreasureRed: isLastChapterUnseen } = this;
    const isFirstVisit = isLastChapterUnseen && chapter === lastOpen;
    if (isFirstVisit) this.view.getChild('com_ground').getTransition('ani_use1').play();
    this.refresh(activity);
    // Redraws the red dot on the activity's tab.
    if (isFirstVisit) GameEventManager.event(GameEventType.ACTIVITY_BOXTREASURE_UPDATE);
  }

  private openWindow(panel: PanelManageIdx, type: number): void {
    openPanel(panel, { activityId: this.binding.m_activityId, type });
  }
}

const pageOf = ({ grade }: Prize): Spot => (grade === BEST_GRADE ? Spot.BEST : Spot.DUG);
