import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { MinisterData } from '../MinisterData';
import { MinisterLogic } from '../MinisterLogic';
import { benefitsOf, holderName, secondsLocked, titleOf } from './posts';
import type { CommonMinisterParam } from './records';
import { askToAppoint } from './appointing';

const APPOINT_TEXT = 601406;
const CHOOSE_TEXT = 601508;
type PostRow = UiOf<'Common/minister_row'>;

/**
 * All posts at court with their holders. Players who have the right to fill posts do so here, in one of two ways: the
 * window was opened from the profile of a player (`target`), and each button gives him the post; or it was opened from the
 * palace, and a button opens a list of candidates first. Both lead to `onClickSet`, which asks for confirmation and sends
 * the request. The reply updates the list.
 */
export class CommonMinister extends QF_Window<'Common/com_minister'> {
  static readonly onClickSet = askToAppoint;

  /** The player who is to get a post, if the window was opened from his profile. */
  private target!: CommonMinisterParam;
  private posts: MinisterData[] = [];

  constructor() {
    super('Common/com_minister');
    this.view.getChild('lis_dachen').setRenderer(this, this.drawPost);
  }

  /**
   * Shows all posts. If the player has opened the window from another player's profile, `record` names that player, who
   * is to get a post.
   */
  override onDisplay(record: CommonMinisterParam): boolean {
    super.onDisplay(record);
    this.target = record;
    MinisterLogic.sendGetInfo();
    this.update();
    GameEventManager.on(GameEventType.MINISTER_LOGIC_UPDATE, this, this.update);
    // The red dot that reminds the king of vacant posts disappears once he has seen them.
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_PALACE_MINISTER_VIEW_TIME, Math.floor(TimeUtil.curStimeStamp));
    GameEventManager.event(GameEventType.MINISTER_LOGIC_UPDATE);
    return true;
  }

  private update(): void {
    this.posts = [...MinisterLogic.inst.m_mapData.values()];
    this.view.getChild('lis_dachen').numItems = this.posts.length;
  }

  /** Shows a post with its holder, its attributes, and the buttons to fill or vacate it. */
  private drawPost(index: number, row: PostRow): void {
    const post = this.posts[index];
    const isFilled = post.playerUID > 0;
    row.name = `post_${post.id}`;
    row.setPage('type', isFilled);
    row.setPage('job', post.id - 1);

    const holder = row.getChild('btn_player');
    // The list reuses its rows: remove the taps for the post that this row has shown before.
    for (const button of [holder, row.getChild('btn_set'), row.getChild('btn_noset')]) button.offAll(this);
    if (isFilled) {
      PlayerHeadFrameLogic.showHeadOf(holder.getChild('head'), post.playerHeadInfo);
      holder.getChild('text_name').text = holderName(post);
      holder.setPage('own', post.playerUID === CharData.playerUid);
      holder.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: post.playerUID }));
    }
    this.drawAppointment(post, row);

    row.getChild('text_name').text = titleOf(post.id);
    const benefits = benefitsOf(post.id);
    const list = row.getChild('lis_power');
    list.setRenderer(this, (line: number, item: UiOf<'Common/minister_row.lis_power_item'>) => {
      item.getChild('title').text = benefits[line];
    });
    list.numItems = benefits.length;
  }

  /** Shows the buttons to fill and vacate a post to players who have the right to do so. */
  private drawAppointment(post: MinisterData, row: PostRow): void {
    const isOwnProfile = this.target.playerUID === CharData.playerUid;
    const mayFill = !isOwnProfile && MinisterLogic.inst.isPower(post.id);
    row.setPage('power', mayFill);

    const { playerUID: candidate, playerName } = this.target;
    const appointButton = row.getChild('btn_set');
    appointButton.title = TemplateReader.getLanguageById(candidate ? APPOINT_TEXT : CHOOSE_TEXT);
    const canGetPost = candidate !== post.playerUID && MinisterLogic.inst.mayAppoint(candidate);
    appointButton.visible = !candidate || canGetPost;
    appointButton.onClick(this, () => CommonMinister.onClickSet(post.id, candidate, playerName));
    const isVacant = !post.playerUID;
    // After a change, a post cannot be filled for some time.
    appointButton.showRedPoint(isVacant && mayFill && !secondsLocked(post));

    // `onClickSet` dismisses a player who holds the post.
    row.getChild('btn_noset').onClick(this, () => CommonMinister.onClickSet(post.id, post.playerUID, post.playerName));
  }
}
