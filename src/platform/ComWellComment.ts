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

const HERO = 3025;
const STORES = 930072;
const SIGN = 'guideUserRatings';
/** Value of `record.tab` when the player has opened the window by its icon. */
const FROM_ICON = -1;
const RATING_TAKES = 3000;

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
    view.getChild('btn_upload').onClick(this, this.rated);
    view.getChild('btn_receive').onClick(this, this.claim);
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

  override onDisplay(record?: ComPublicData | null): boolean {
    const { CharData } = ManageBasis;
    if (!record || GameConfig.andVerify) return false;
    const occasion = record.tab;
    if (occasion !== FROM_ICON && occasion !== Math.floor(CharData.playerUid % 10) % 3) return false;
    if (CharData.checkComRwdSign(SIGN, Marked.EVER) || !storeAddress()) return false;
    super.onDisplay(record);
    GameLocalStorage.setItem('ComWellCommentShow', 'true');
    const { view } = this;
    view.setPage('c_state', GameLocalStorage.getItem('ComWellCommentReceive') === 'true');
    view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, HERO);
    fillRewards(view.getChild('lst_item'), TemplateReader.getGameConfig(Setting.REVIEW_GIFT));
    GameEventManager.event(GameEventType.WELLCOMMENTGIFT);
    return true;
  }

  private goToStore(): void {
    QF_SdkProcess.inst.openWeb(storeAddress());
    GameLocalStorage.setItem('ComWellComment_jump', 'true');
  }

  /**
   * Opens the store. The reward can be claimed `RATING_TAKES` milliseconds later, but only if the player had opened the
   * store by `btn_jump` before.
   */
  private rated(): void {
    QF_SdkProcess.inst.openWeb(storeAddress());
    if (GameLocalStorage.getItem('ComWellComment_jump') === 'true')
      timer.once(RATING_TAKES, ComWellComment, () => this.mayClaim());
  }

  private mayClaim(): void {
    GameLocalStorage.setItem('ComWellCommentReceive', 'true');
    this.view.setPage('c_state', 1);
  }

  private claim(): void {
    ManageBasis.PlayerLogic.sendPlayerComRwdSign(SIGN, '');
    this.closeInterface();
  }
}

/**
 * Returns the app store address of the current distribution channel from setting `STORES` ("channel,address|…"), or an
 * empty text if the channel has none.
 */
function storeAddress(): string {
  const channel = Number(QF_SdkProcess.inst.channel);
  for (const entry of TemplateReader.getGameConfig(STORES).split('|')) {
    const comma = entry.indexOf(',');
    if (comma > 0 && Number(entry.slice(0, comma)) === channel) return entry.slice(comma + 1);
  }
  return '';
}
