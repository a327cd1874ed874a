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

/** All posts at court with their holders. Players who have the right to fill posts do so here. */
export class CommonMinister extends QF_Window<'Common/com_minister'> {
  private target!: CommonMinisterParam;
  private posts: MinisterData[] = [];

  constructor() {
    super('Common/com_minister');
    this.view.getChild('lis_dachen').setRenderer(this, this.drawPost);
  }

  override onDisplay(record: CommonMinisterParam): boolean {
    super.onDisplay(record);
    this.target = record;
    MinisterLogic.sendGetInfo();
    this.update();
    GameEventManager.on(GameEventType.MINISTER_LOGIC_UPDATE, this, this.update);
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_PALACE_MINISTER_VIEW_TIME, Math.floor(TimeUtil.curStimeStamp));
    GameEventManager.event(GameEventType.MINISTER_LOGIC_UPDATE);
    return true;
  }

  private update(): void {
    this.posts = [...MinisterLogic.inst.m_mapData.values()];
    this.view.getChild('lis_dachen').numItems = this.posts.length;
  }

  private drawPost(index: number, row: UiOf<'Common/minister_row'>): void {
    const post = this.posts[index];
    const { playerUID: target, playerName } = this.target;
    const mayFill = target !== CharData.playerUid && MinisterLogic.inst.isPower(post.id);
    row.name = `post_${post.id}`;
    row.setPage('type', post.playerUID ? 1 : 0);
    row.setPage('power', mayFill);
    row.setPage('job', post.id - 1);
    const holder = row.getChild('btn_player');
    for (const button of [holder, row.getChild('btn_set'), row.getChild('btn_noset')]) button.offAll(this);
    if (post.playerUID) {
      PlayerHeadFrameLogic.showHeadOf(holder.getChild('head'), post.playerHeadInfo);
      holder.getChild('text_name').text = holderName(post);
      holder.setPage('own', post.playerUID === CharData.playerUid);
      holder.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: post.playerUID }));
    }
    const set = row.getChild('btn_set');
    set.title = TemplateReader.getLanguageById(target ? APPOINT_TEXT : CHOOSE_TEXT);
    set.visible = !target || (target !== post.playerUID && MinisterLogic.inst.mayAppoint(target));
    set.showRedPoint(mayFill && !post.playerUID && !secondsLocked(post));
    set.onClick(this, () => CommonMinister.onClickSet(post.id, target, playerName));
    row.getChild('btn_noset').onClick(this, () => CommonMinister.onClickSet(post.id, post.playerUID, post.playerName));
    row.getChild('text_name').text = titleOf(post.id);
    const gains = benefitsOf(post.id);
    const list = row.getChild('lis_power');
    list.setRenderer(this, (at: number, line: UiOf<'Common/minister_row.lis_power_item'>) => {
      line.getChild('title').text = gains[at];
    });
    list.numItems = gains.length;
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
    const holder = post.playerUID;
    const isHolder = holder === uid;
    const currentPost = () => MinisterLogic.inst.getMinisterDataByPlayerUID(uid)?.id;
    const previousPost = currentPost();
    const lockedSeconds = secondsLocked(post);
    if (!isHolder && lockedSeconds) {
      prompt(LOCKED_TEXT, ComFunConfig.frameTime(lockedSeconds));
      return;
    }
    const opens = FunctionManage.inst.getOpenLV(FunctionManageIdx.PALACE_MINISTER_INFORATION);
    const minutes = Math.ceil(numberSetting(Setting.POST_LOCKED) / 60);
    const hasPowers = (isHolder ? post.playerLevel : level) >= opens ? 1 : 0;
    const content = isHolder
      ? TemplateReader.getLanguageById2(DISMISS_TEXTS[hasPowers], post.playerName, minutes)
      : holder
        ? TemplateReader.getLanguageById2(REPLACE_TEXTS[hasPowers], post.playerName, name, titleOf(id), minutes)
        : TemplateReader.getLanguageById2(FILL_TEXTS[hasPowers], name, titleOf(id), minutes);
    const desc = TemplateReader.getTemplateById(TemplateReader.MINISTER, id)?.desc;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content,
      ...(desc && { title: TemplateReader.getLanguageById2(TITLE_TEXT, desc) }),
      okHandler: Callback.of(null, () => {
        const isUnchanged =
          MinisterLogic.inst.getMinisterDataByMinisterID(id)?.playerUID === holder && currentPost() === previousPost;
        if (!isUnchanged || !MinisterLogic.inst.isPower(id)) {
          prompt(Text.POST_CHANGED);
          return;
        }
        MinisterLogic.sendSetInfo(id, isHolder ? 0 : uid);
        ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_MINISTER_FILTER);
      }),
    });
  }
}
