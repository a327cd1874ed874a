import { canPay } from '../../core/costs';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showPrice } from '../../ui/widgets/costLine';
import { canFly, flyRewards } from '../../ui/widgets/flyRewards';
import { showRewards } from '../../ui/widgets/showRewards';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { firstRows, rowsOf, tablesOf } from '../activityRows';
import { chapterOf, getRelChapterId } from '../treasureGround';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const DIG = Proto.API.ProtoActivity_ActivityGetActivityRewardReq;
const NO_TOOL_TEXT = 105723;
const BEST_FIRST_TEXT = 108507;
const ASK_NEXT_TEXT = 110019;
const HELP_TEXT = 9900193;
const SPOTS = 10;
const BEST = 1;

enum Spot {
  CLOSED,
  OPEN,
  DUG,
  BEST,
}

interface Prize {
  id: number;
  type: number;
  grade: number;
  rewards: string;
}

/** A treasure hunt with ten spots in each chapter. The best prize of a chapter opens the next chapter. */
export class ActivityTreasureExploration extends ActivityPage<'Welfare/TreasureExploration'> {
  protected override readonly background = 'camp';
  protected override readonly hero = 1313;
  private prizes: Prize[] = [];
  private m_curChapter = 1;
  /**
   * Whether the player has just found a chapter's best prize, and has not yet looked at the chapter that this prize has
   * opened.
   */
  private nextTreasureRed = false;
  /** Key of the spot (place to dig) whose opening animation starts with the next refresh. */
  private m_showMapId = 0;
  /** Whether the opening animation of a spot is running. */
  private m_comCD = false;

  constructor() {
    super('Welfare/TreasureExploration', [GameEventType.RECHARGE_UPDATA]);
    const ground = this.view.getChild('com_ground');
    ground.getChild('btn_left').onClick(this, () => this.go(this.m_curChapter - 1));
    ground.getChild('btn_right').onClick(this, () => this.go(this.m_curChapter + 1));
    ground.getChild('btn_more').onClick(this, () => this.openWindow(PanelManageIdx.ACTIVITY_TREASURE_TASK, 1));
    const help = ground.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    this.view
      .getChild('com_prize')
      .getChild('gra_skim')
      .onClick(this, () => this.openWindow(PanelManageIdx.ACTIVITY_TREASURE_BEST, this.m_curChapter));
  }

  private openWindow(panel: PanelManageIdx, type: number): void {
    openPanel(panel, { activityId: this.binding.m_activityId, type });
  }

  override onDisplay(record: ActivityParam): boolean {
    this.m_comCD = false;
    this.nextTreasureRed = false;
    this.m_curChapter = Infinity;
    const isShown = super.onDisplay(record);
    GameEventManager.on(GameEventType.ACTIVITY_TREASURE_UPDATE, this, ({ mapId }) => {
      // Shows the chapter of the opened spot: the player may have changed the chapter before the reply arrived.
      this.m_curChapter = chapterOf(mapId);
      this.m_showMapId = mapId;
      this.binding.update();
      this.m_showMapId = 0;
    });
    return isShown;
  }

  /** While a spot is dug or opened, the player can neither dig another one nor change the chapter. */
  private get isBusy(): boolean {
    return this.m_comCD || Requests.isOpen(DIG);
  }

  /** Number of the last open chapter, and of all chapters. */
  private reach({ mapOtherInfo }: ActivityInfo): [open: number, all: number] {
    const chapterCount = new Set(this.prizes.map(({ type }) => type)).size;
    return [Math.min((mapOtherInfo.floor ?? 0) + 1, chapterCount), chapterCount];
  }

  private go(chapter: number): void {
    const { activity } = this.binding;
    if (!activity || this.isBusy || chapter < 1) return;
    const [open] = this.reach(activity);
    if (chapter > open) return prompt(BEST_FIRST_TEXT);
    this.m_curChapter = chapter;
    const isNew = this.nextTreasureRed && chapter === open;
    if (isNew) this.view.getChild('com_ground').getTransition('ani_use1').play();
    this.refresh(activity);
    if (isNew) GameEventManager.event(GameEventType.ACTIVITY_BOXTREASURE_UPDATE);
  }

  refresh(activity: ActivityInfo): void {
    this.prizes = firstRows<Prize>(activity, activity.worldLv).map((prize) => ({
      ...prize,
      rewards: activity.filled(prize.rewards),
    }));
    const tasks = rowsOf(tablesOf(activity)[1] ?? '', activity.worldLv);
    const [open, all] = this.reach(activity);
    this.m_curChapter = Math.min(this.m_curChapter, open);
    const { mapItem, activityId } = activity;
    const ground = this.view.getChild('com_ground');
    ground.getChild('text_change').text = `${this.m_curChapter}/${all}`;
    const cost = TemplateReader.getGameConfig(Setting.DIG_COST);
    const tool = Number(cost.split(':')[1]);
    const canDig = canPay(cost);
    if (this.m_curChapter === open) this.nextTreasureRed = false;
    const isLeft = (chapter: number) =>
      this.prizes
        .filter(({ type }) => type === chapter)
        .some((_prize, index) => !mapItem.has(getRelChapterId(chapter, index + 1)));
    const chaptersToDig = canDig ? Array.from({ length: open }, (_, index) => index + 1).filter(isLeft) : [];
    const back = ground.getChild('btn_left');
    const forward = ground.getChild('btn_right');
    back.visible = this.m_curChapter > 1;
    back.showRedPoint(chaptersToDig.some((chapter) => chapter < this.m_curChapter));
    forward.visible = this.m_curChapter < open;
    forward.showRedPoint(this.nextTreasureRed || chaptersToDig.some((chapter) => chapter > this.m_curChapter));
    ground.getChild('btn_have').url = ResConfig.getUItemIconUrl(tool);
    ground.getChild('text_number').text = TemplateReader.getLanguageById2(Text.PLAIN_TIMES, CharData.getResValue(tool));
    showPrice(ground.getChild('com_cost'), cost);
    ground.getChild('btn_more').showRedPoint(tasks.some(({ id }) => mapItem.get(id)?.status === CLAIMABLE));

    const prizes = this.prizes.filter(({ type }) => type === this.m_curChapter);
    const best = prizes.find(({ grade }) => grade === BEST);
    const prize = this.view.getChild('com_prize');
    prize.visible = !!best;
    if (best) {
      const isHave = [...mapItem].some(
        ([key, { proc }]) => chapterOf(key) === this.m_curChapter && Number(proc) === best.id,
      );
      ComSlot.setComSlot(prize.getChild('btn_best'), best.rewards).setOnClick(false).setReceive(isHave);
      prize.getChild('text_win').text = itemRow(best.rewards.split(':')[1])?.name ?? '';
    }

    const list = ground.getChild('lst_spots');
    list.setRenderer(this, (index: number, item: UiOf<'Welfare/TreasureExploration.com_ground.lst_spots_item'>) => {
      const key = getRelChapterId(this.m_curChapter, index + 1);
      const dug = mapItem.get(key);
      const find = dug && this.prizes.find(({ id }) => id === Number(dug.proc));
      item.name = `spot_${index + 1}`;
      item.setPage('c_type', find ? (find.grade === BEST ? Spot.BEST : Spot.DUG) : canDig ? Spot.OPEN : Spot.CLOSED);
      if (find) ComSlot.setComSlot(item.getChild('btn_reward'), splitList(find.rewards)[0]);
      item.offAll(this);
      if (find && this.m_showMapId === key) {
        this.m_comCD = true;
        item.getTransition('ani_open').play(Callback.of(this, this.found, [find, item]));
      } else if (!find) {
        item.onClick(this, () => {
          if (this.isBusy) return;
          if (canDig) ActivityLogic.sendGetReward(activityId, key);
          else prompt(NO_TOOL_TEXT);
        });
      }
    });
    list.numItems = Math.min(prizes.length, SPOTS);
  }

  private found({ rewards, grade }: Prize, spot: UiComponent): void {
    this.m_comCD = false;
    // If the player has left the page in the meantime, only the reward is shown.
    const isHere = !!this.parent;
    const found = splitList(rewards);
    if (isHere && grade !== BEST && canFly(found)) return flyRewards(found, () => spot);
    showRewards(found);
    if (!isHere || grade !== BEST) return;
    this.nextTreasureRed = true;
    this.binding.update();
    GameEventManager.once(GameEventType.EVENT_SHOW_ACHIEVE, this, this.askForNext);
  }

  private askForNext(): void {
    const { activity } = this.binding;
    if (!activity || this.m_curChapter >= this.reach(activity)[0]) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.BZTS_BEST_HAVE,
      content: TemplateReader.getLanguageById(ASK_NEXT_TEXT),
      okHandler: Callback.of(this, () => this.go(this.m_curChapter + 1)),
    });
  }
}
