import { getFortunueFive } from '../festivals';
import { sendSynthesisItem } from '../gameRequests';
import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { BagLogic } from '../../items/BagLogic';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { flyRewards } from '../../ui/widgets/flyRewards';
import { ActivityWindow } from '../ActivityWindow';
import { FORTUNE, FORTUNE_CARDS } from '../fortuneRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ABOUT_FORTUNES_TEXT = 9900144;
const USE_ALL_TEXT = 601348;
const ANIMATION_MS = 700;
/** Value of `type` in the request that combines cards. */
const FIVE_CARDS = 1;
// Values of `option` in the request that combines cards
const MAKE_ALL = 1;
const MAKE_ONE = 2;

/**
 * Combines the five fortune cards (collected items) into a fortune, an item with a random reward. `startMaking` plays
 * an animation, and `sendMake` sends the request at its end. When the player closes the window, he can open his new
 * fortunes.
 */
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
    if (!getFortunueFive()) return;
    this.setBusy(true);
    this.view.getChild('ani_syn').playOnce();
    timer.once(ANIMATION_MS, this, this.sendMake);
  }

  private sendMake(): void {
    this.setBusy(false);
    this.hasMadeFortune = true;
    const usesAll = this.view.getChild('btn_choose').selected;
    sendSynthesisItem(FIVE_CARDS, usesAll ? MAKE_ALL : MAKE_ONE);
  }

  /** While the animation runs, the window can be neither used nor closed. */
  private setBusy(isBusy: boolean): void {
    this.view.touchable = !isBusy;
    this.setMaskClick(!isBusy);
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
}

const ownedCount = (card: number) => CharData.getResValue(card);
