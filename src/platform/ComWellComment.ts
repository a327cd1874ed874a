import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { Marked } from '../core/Marked';
import { QF_Window } from '../ui/framework/QF_Window';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { QF_SdkProcess } from './QF_SdkProcess';

/** Pages of `c_state`. */
enum Step {
  RATE,
  CLAIM,
}
const SHOWN_HERO = 3025;
const STORES_SETTING = 930072;
/** Name of the mark with which the server stores that the player has taken the reward. */
const REWARD_MARK = 'guideUserRatings';
/** Value of `record.tab` when the player has opened the window by its icon. */
const FROM_ICON = -1;
const OCCASIONS = 3;
/** Milliseconds that a player needs at least to rate the game. */
const MS_FOR_RATING = 3000;

/**
 * Asks for a rating in the app store and gives a reward for it. The last digit of the player's id decides at which of
 * three occasions the window opens.
 */
export class ComWellComment extends QF_Window<'Common/Win_comment'> {
  /**
   * Occasion for which the rating window is due; -1 if none. The next reward screen opens the window when it closes.
   */
  static SHOW_COMMON_WELL_COMMENT = -1;

  constructor() {
    super('Common/Win_comment');
    const { view } = this;
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('btn_jump').onClick(this, this.goToStore);
    view.getChild('btn_upload').onClick(this, this.openStoreToRate);
    view.getChild('btn_receive').onClick(this, this.claimReward);
  }

  /**
   * Ignores attempts to hide this window. A full-screen panel hides all windows below it, but this one must stay
   * visible.
   */
  override get visible(): boolean {
    return super.visible;
  }

  override set visible(_value: boolean) {
    super.visible = true;
  }

  /** Whether to ask for a rating at this occasion, 0 to 2, or because the player has tapped the icon (`FROM_ICON`). */
  private mayAsk(occasion: number): boolean {
    const { CharData } = ManageBasis;
    const isInStoreReview = GameConfig.andVerify;
    if (isInStoreReview) return false;
    // The last digit of his id decides at which occasion a player sees the window.
    const playersOccasion = (CharData.playerUid % 10) % OCCASIONS;
    if (occasion !== FROM_ICON && occasion !== playersOccasion) return false;
    const hasReward = CharData.checkComRwdSign(REWARD_MARK, Marked.EVER);
    return !hasReward && !!storeAddress();
  }

  /** Asks the player to rate the game, or offers the reward if he has done so. */
  override onDisplay(record?: ComPublicData | null): boolean {
    if (!record || !this.mayAsk(record.tab)) return false;
    super.onDisplay(record);
    // The main screen shows the window's icon from now on.
    GameLocalStorage.setItem('ComWellCommentShow', 'true');
    const { view } = this;
    const hasRated = GameLocalStorage.getItem('ComWellCommentReceive') === 'true';
    view.setPage('c_state', hasRated ? Step.CLAIM : Step.RATE);
    view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, SHOWN_HERO);
    fillRewards(view.getChild('lst_item'), TemplateReader.getGameConfig(Setting.REVIEW_GIFT));
    GameEventManager.event(GameEventType.WELLCOMMENTGIFT);
    return true;
  }

  private goToStore(): void {
    QF_SdkProcess.inst.openWeb(storeAddress());
    GameLocalStorage.setItem('ComWellComment_jump', 'true');
  }

  /**
   * Opens the store. The reward can be claimed `MS_FOR_RATING` milliseconds later, but only if the player had opened the
   * store by `btn_jump` before.
   */
  private openStoreToRate(): void {
    QF_SdkProcess.inst.openWeb(storeAddress());
    if (GameLocalStorage.getItem('ComWellComment_jump') === 'true')
      timer.once(MS_FOR_RATING, ComWellComment, () => this.mayClaim());
  }

  private mayClaim(): void {
    GameLocalStorage.setItem('ComWellCommentReceive', 'true');
    this.view.setPage('c_state', Step.CLAIM);
  }

  private claimReward(): void {
    ManageBasis.PlayerLogic.sendPlayerComRwdSign(REWARD_MARK, '');
    this.closeInterface();
  }
}

/**
 * Returns the app store address of the current distribution channel from setting `STORES_SETTING`
 * ("channel,address|…"), or an empty text if the channel has none.
 */
function storeAddress(): string {
  const channel = Number(QF_SdkProcess.inst.channel);
  for (const entry of TemplateReader.getGameConfig(STORES_SETTING).split('|')) {
    const comma = entry.indexOf(',');
    if (comma > 0 && Number(entry.slice(0, comma)) === channel) return entry.slice(comma + 1);
  }
  return '';
}
