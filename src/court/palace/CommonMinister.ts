import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { MinisterData } from '../MinisterData';
import { MinisterLogic } from '../MinisterLogic';
import { benefitsOf, holderName, secondsLocked, titleOf } from './posts';
import type { CommonMinisterParam } from './records';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const LOCKED_TEXT = 601402;
const APPOINT_TEXT = 601406;
const CHOOSE_TEXT = 601508;
const TITLE_TEXT = 601748;
/**
 * Ids of the questions that are asked before a post changes its holder. In each pair, the first text is for players
 * below the level that unlocks the powers of the court, the second for all others.
 */
const DISMISS_TEXTS = [601403, 601744] as const;
const REPLACE_TEXTS = [601743, 601405] as const;
const FILL_TEXTS = [601742, 601404] as const;

/** Uid of the holder of a vacant post. */
const NOBODY = 0;

type PostRow = UiOf<'Common/minister_row'>;

/**
 * All posts at court with their holders. Players who have the right to fill posts do so here, in one of two ways: the
 * window was opened from the profile of a player (`target`), and each button gives him the post; or it was opened from the
 * palace, and a button opens a list of candidates first. Both lead to `onClickSet`, which asks for confirmation and sends
 * the request. The reply updates the list.
 */
export class CommonMinister extends QF_Window<'Common/com_minister'> {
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
    appointButton.showRedPoint(isVacant && mayFill && !secondsLocked(post));

    // `onClickSet` dismisses a player who holds the post.
    row.getChild('btn_noset').onClick(this, () => CommonMinister.onClickSet(post.id, post.playerUID, post.playerName));
  }

  /**
   * Asks for confirmation and then appoints `uid` to a post, or dismisses him if he holds it. With `uid` 0 the list of
   * candidates opens first.
   */
  static onClickSet(id: number, uid: number, name: string, level = 0): void {
    if (!uid) {
      openPanel(PanelManageIdx.COMMON_MINISTER_FILTER, { ministerID: id });
      return;
    }
    const post = MinisterLogic.inst.getMinisterDataByMinisterID(id);
    if (!post) return;
    const isDismissal = post.playerUID === uid;
    // After a change, a post cannot be filled for a while. Its holder can be dismissed at any time.
    const lockedSeconds = secondsLocked(post);
    if (!isDismissal && lockedSeconds) {
      prompt(LOCKED_TEXT, ComFunConfig.frameTime(lockedSeconds));
      return;
    }
    const question = isDismissal ? dismissQuestion(post) : appointQuestion(post, name, level);
    const newHolder = isDismissal ? NOBODY : uid;
    const stateBefore = stateOfAppointment(id, uid);
    askToConfirm(id, question, () => {
      // Meanwhile the post may have got another holder, or this player another post.
      const hasChanged = stateOfAppointment(id, uid) !== stateBefore;
      if (hasChanged || !MinisterLogic.inst.isPower(id)) prompt(Text.POST_CHANGED);
      else changeHolder(id, newHolder);
    });
  }
}

/** Asks the player whether a post shall change its holder. */
function askToConfirm(postId: number, question: string, change: () => void): void {
  const postTitle = TemplateReader.getTemplateById(TemplateReader.MINISTER, postId)?.desc;
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: question,
    ...(postTitle && { title: TemplateReader.getLanguageById2(TITLE_TEXT, postTitle) }),
    okHandler: Callback.of(null, change),
  });
}

/** State of an appointment: the holder of the post, and the post that the player holds. */
function stateOfAppointment(postId: number, playerUid: number): string {
  const { inst } = MinisterLogic;
  const holder = inst.getMinisterDataByMinisterID(postId)?.playerUID;
  const playersPost = inst.getMinisterDataByPlayerUID(playerUid)?.id;
  return `${holder}:${playersPost}`;
}

function changeHolder(postId: number, newHolder: number): void {
  MinisterLogic.sendSetInfo(postId, newHolder);
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_MINISTER_FILTER);
}

/** Index of the text for a player of this level in `DISMISS_TEXTS`, `REPLACE_TEXTS` and `FILL_TEXTS`. */
const textIndex = (level: number): 0 | 1 =>
  level >= FunctionManage.inst.getOpenLV(FunctionManageIdx.PALACE_MINISTER_INFORATION) ? 1 : 0;

/** After a change, a post is locked for this number of minutes. */
const lockMinutes = () => Math.ceil(numberSetting(Setting.POST_LOCKED) / 60);

const dismissQuestion = ({ playerName, playerLevel }: MinisterData): string =>
  TemplateReader.getLanguageById2(DISMISS_TEXTS[textIndex(playerLevel)], playerName, lockMinutes());

/** Asks whether a candidate of this level shall get a post, and names the holder whom he would replace. */
function appointQuestion({ id, playerUID, playerName }: MinisterData, candidate: string, level: number): string {
  const isFilled = playerUID > 0;
  const text = TemplateReader.getLanguageById2;
  const index = textIndex(level);
  return isFilled
    ? text(REPLACE_TEXTS[index], playerName, candidate, titleOf(id), lockMinutes())
    : text(FILL_TEXTS[index], candidate, titleOf(id), lockMinutes());
}
