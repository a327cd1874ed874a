import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { Job } from './postRules';
import { MessageBoxKind } from '../core/MessageBoxKind';

const DISMISS_TEXT = 601225;

/** Opens a member's profile. From there he can be removed from the legion and his post can be changed. */
export function openMember(uid: number, seat: object = {}): void {
  openPanel(
    P.COMMON_PLAYER_INFORMATION,
    { uid, ...seat },
    Callback.of(null, () => wireProfile(uid)),
  );
}

/** Sets what the buttons in a member's profile do. */
function wireProfile(uid: number): void {
  const profile = ManageBasis.PanelManage.getPanelById(P.COMMON_PLAYER_INFORMATION);
  profile?.onClickOut(null, () => dismiss(uid));
  profile?.seat.onClickChange(changeJob);
}

/** Gives a member another post. In a legion whose members compete for posts, only the leader may do that. */
function changeJob(change: Parameters<typeof LegionLogic.sendChangeJob>[0]): void {
  const { ownJob, m_nJobGetType } = LegionData.inst;
  const arePostsWon = m_nJobGetType === LegionData.LEGION_ZHIDU_YIHUI;
  if (ownJob === Job.LEADER || !arePostsWon) LegionLogic.sendChangeJob(change);
  else prompt(Text.LEADER_GIVES_POSTS);
}

/** Asks whether to remove a member from the legion. During a crusade's battle he cannot be removed. */
function dismiss(uid: number): void {
  if (LegionData.isTFCityWar()) {
    prompt(Text.NOT_IN_CRUSADE);
    return;
  }
  const name = LegionData.inst.m_aryMember.find(({ m_nUID }) => m_nUID === uid)?.m_strName;
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(DISMISS_TEXT, name),
    okHandler: Callback.of(null, () => LegionLogic.sendKickOut({ uid })),
  });
}
