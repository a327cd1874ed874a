import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { MinisterData } from '../MinisterData';
import { MinisterLogic } from '../MinisterLogic';
import { secondsLocked, titleOf } from './posts';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const LOCKED_TEXT = 601402;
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

/**
 * Asks for confirmation and then appoints `uid` to a post, or dismisses him if he holds it. With `uid` 0 the list of
 * candidates opens first.
 */
export function askToAppoint(id: number, uid: number, name: string, level = 0): void {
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
