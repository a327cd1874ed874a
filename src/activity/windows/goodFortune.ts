import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagLogic } from '../../items/BagLogic';
import { itemRow } from '../../items/itemRow';
import { ActivitySdkNewLogic } from '../../platform/ActivitySdkNewLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { flyRewards } from '../../ui/widgets/flyRewards';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { firstRows } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { FORTUNE, FORTUNE_CARDS } from '../fortuneRules';
import { getDataByDefineID, getDataByPanelID } from '../heldActivities';
import { isStart } from '../runningActivities';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/** Parts of the event. Each value is the id of the part's panel. */
enum ACTIVITY_GOOD_FORTUNE_TAB {
  FIVE_FORTUNE = PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE,
  PAY_CARD = PanelManageIdx.ACTIVITY_PAY_CARD,
  GET_CARD = PanelManageIdx.ACTIVITY_COPY_CARD,
}

/** Id of the box with the possible contents of a fortune. */
const FORTUNE_BOX = 20001;
const ABOUT_PAY_CARD_TEXT = 9900142;
const ABOUT_FORTUNES_TEXT = 9900144;
const USE_ALL_TEXT = 601348;
const ANIMATION_MS = 700;
/** Value of `type` in the request that combines cards. */
const FIVE_CARDS = 1;
/** Kind of icon for `getSdkIcon`. */
const OF_ACTIVITY = 2;

/** Pages of the controller `state` of a part. */
enum PartKind {
  FIVE_FORTUNES,
  OTHER,
}
// Values of `option` in the request that combines cards
const MAKE_ALL = 1;
const MAKE_ONE = 2;

type PartItem = UiOf<'ActivityGoodFortune/com_ActivityMain.lst_item_item'>;

const ownedCount = (card: number) => CharData.getResValue(card);

/** Overview of the good fortune event, with a button for each of its parts. */
export class ActivityGoodFortune extends ActivityWindow<'ActivityGoodFortune/com_ActivityMain'> {
  constructor() {
    super('ActivityGoodFortune/com_ActivityMain');
  }

  /** Lists the parts of the event. The part that is running is selected. */
  refresh(activity: ActivityInfo): void {
    const parts = firstRows(activity).flatMap(
      ({ define }) => TemplateReader.getTemplateById(TemplateReader.ACTIVITY_DEFINE, Number(define)) ?? [],
    );
    const list = this.view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: PartItem) => this.drawPart(item, parts[index]));
    list.numItems = parts.length;
    list.selectedIndex = parts.findIndex(({ id }) => {
      const activityOfPart = getDataByDefineID(id);
      return activityOfPart && isStart(activityOfPart.activityId);
    });
  }

  /** Draws a part of the event, with a button that opens or explains it. */
  private drawPart(item: PartItem, part: RowOf<typeof TemplateReader.ACTIVITY_DEFINE>): void {
    const { id, name, icon, panelid, desc } = part;
    const isFiveFortunes = panelid === ACTIVITY_GOOD_FORTUNE_TAB.FIVE_FORTUNE;
    const activityOfPart = getDataByPanelID(panelid);
    item.name = `part_${id}`;
    item.setPage('state', isFiveFortunes ? PartKind.FIVE_FORTUNES : PartKind.OTHER);
    item.getChild('text_title').text = name;
    item.getChild('text_des').text = desc;
    item.getChild('icon').url = ActivitySdkNewLogic.getSdkIcon({ id, icon }, OF_ACTIVITY);
    const button = item.getChild('btn_see');
    button.showRedPoint(!!activityOfPart && ActivityLogic.isShowRedDot(activityOfPart.activityId));
    button.offAll(this);
    button.onClick(this, () => this.openPart(panelid, button));
  }

  /** Opens the window of the five fortunes. The other parts happen elsewhere in the game, and are only explained. */
  private openPart(panel: number, button: UiButton): void {
    if (panel === ACTIVITY_GOOD_FORTUNE_TAB.PAY_CARD) explain(ABOUT_PAY_CARD_TEXT, button);
    else if (panel === ACTIVITY_GOOD_FORTUNE_TAB.GET_CARD) explain(Text.COPY_CARD_HELP, button);
    else if (panel === ACTIVITY_GOOD_FORTUNE_TAB.FIVE_FORTUNE) {
      ManageBasis.PopPanelLogic?.stopPopPanel();
      openPanel(PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE, {
        tab: getDataByPanelID(panel)?.activityId ?? this.binding.m_activityId,
      });
    }
  }
}

/** Combines the five fortune cards (collected items) into a fortune. */
export class ActivityFouFive extends ActivityWindow<'ActivityGoodFortune/com_Five'> {
  /** Whether the player has combined cards since the window was opened. */
  private hasMadeFortune = false;

  constructor() {
    super('ActivityGoodFortune/com_Five');
    const { view } = this;
    for (const card of FORTUNE_CARDS) {
      const button = view.getChild(`btn_${card}`);
      button.icon = ResConfig.getUItemIconUrl(card);
      button.text = itemRow(card)?.name ?? '';
      button.onClick(this, this.pressCard, [card]);
    }
    view.getChild('btn_choose').onClick(this, this.refresh);
    view.getChild('btn_synthesis').onClick(this, this.startMaking);
    view.getChild('btn_demon').onClick(this, () => openPanel(PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_REWARD));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(ABOUT_FORTUNES_TEXT, help));
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!super.onDisplay(record)) return false;
    this.hasMadeFortune = false;
    this.setBusy(false);
    GameEventManager.onMsg(Proto.API.ProtoActivity_ActivitySynthesisItemReq, this, (fortune) =>
      flyRewards([String(fortune)], () => this.view.getChild('btn_synthesis')),
    );
    return true;
  }

  /** When the player closes the window after he has made fortunes, he is asked whether to open all of them now. */
  override onHide(): void {
    // The request is sent after an animation. If the window closes earlier, for example because a battle begins, send
    // the request now.
    timer.runTimer(this, this.sendMake);
    super.onHide();
    const fortunes = ownedCount(FORTUNE);
    const isLeavingScene = ManageBasis.SceneManage.IsChangeScene;
    if (this.hasMadeFortune && fortunes && !isLeavingScene)
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(USE_ALL_TEXT, fortunes),
        okHandler: Callback.of(null, () => BagLogic.sendUseItem({ itemID: FORTUNE, itemNum: fortunes })),
      });
    this.hasMadeFortune = false;
  }

  /** Shows how many cards the player has and needs. With "use all", the needed number is that for all complete sets. */
  refresh(): void {
    const { view } = this;
    const completeSets = Math.min(...FORTUNE_CARDS.map(ownedCount));
    const usesAll = view.getChild('btn_choose').selected;
    const needed = usesAll ? Math.max(completeSets, 1) : 1;
    for (const card of FORTUNE_CARDS) {
      const button = view.getChild(`btn_${card}`);
      const isOwned = ownedCount(card) > 0;
      button.setPage('state', isOwned);
      button.getChild('number').text = ComFunConfig.frameColorCurrAndNeed(ownedCount(card), needed);
    }
    view.getChild('btn_synthesis').showRedPoint(completeSets > 0);
  }

  /** Describes a card that the player has. Otherwise shows where to get it. */
  private pressCard(card: number): void {
    if (ownedCount(card))
      openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: `${ComSlot.ITEM}:${card}:${ownedCount(card)}` });
    else openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: card });
  }

  /** Plays an animation, after which the cards are combined. If a card is missing, shows where to get it. */
  private startMaking(): void {
    const missingCard = FORTUNE_CARDS.find((card) => !ownedCount(card));
    if (missingCard) return this.pressCard(missingCard);
    if (!ActivityLogic.getFortunueFive()) return;
    this.setBusy(true);
    this.view.getChild('ani_syn').playOnce();
    timer.once(ANIMATION_MS, this, this.sendMake);
  }

  private sendMake(): void {
    this.setBusy(false);
    this.hasMadeFortune = true;
    const usesAll = this.view.getChild('btn_choose').selected;
    ActivityLogic.sendSynthesisItem(FIVE_CARDS, usesAll ? MAKE_ALL : MAKE_ONE);
  }

  /** While the animation runs, the window can be neither used nor closed. */
  private setBusy(isBusy: boolean): void {
    this.view.touchable = !isBusy;
    this.setMaskClick(!isBusy);
  }
}

/** Possible contents of a fortune, sorted by quality. */
export class ActivityFpiFiveRewardShow extends QF_Window<'ActivityGoodFortune/com_RewardShow'> {
  constructor() {
    super('ActivityGoodFortune/com_RewardShow');
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const qualityOf = (reward: string) => itemRow(Number(reward.split(':')[1]))?.quality ?? 0;
    const contents = TemplateReader.getRateBoxItemArray(FORTUNE_BOX) ?? [];
    const bestFirst = [...contents].sort((a, b) => qualityOf(b) - qualityOf(a));
    fillRewards(this.view.getChild('list_hero'), bestFirst.join(','));
    return true;
  }
}
