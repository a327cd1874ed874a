import { ComFunConfig } from '../core/ComFunConfig';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CharData } from '../player/CharData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { MessageBoxKind } from '../core/MessageBoxKind';

const KING_STAYS_TEXT = 601653;
const CRUSADE_RUNS_TEXT = 943;
const LAST_LEAVES_TEXT = 601047;
const LEAVE_TEXT = 601046;

/**
 * Asks the player whether to leave the legion, or says why he cannot leave now. The leader must first hand over his
 * post. If he is the last member, the legion is dissolved, which is impossible for the king's legion and before the
 * end of a crusade.
 */
export function askToLeave(): void {
  const { inst } = LegionData;
  const now = CharData.time;
  const secondsToWait = inst.m_nJoinFactionTime + numberSetting(Setting.LEAST_LEGION_MEMBERSHIP) - now;
  const isLeader = inst.ownJob === LegionData.LEGION_JOB_1;
  const isLastMember = isLeader && inst.m_aryMember.length === 1;
  const hasCrusade = inst.m_aryTF?.some(({ startTime }) => now < LegionData.getTFMaxEndTime(startTime));
  const mustHandOver = isLeader && !isLastMember;

  if (secondsToWait > 0) prompt(Text.LEAVE_LATER, ComFunConfig.frameTime(secondsToWait));
  else if (mustHandOver)
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(Text.HAND_OVER_FIRST),
    });
  else if (isLastMember && LegionData.isKing()) prompt(KING_STAYS_TEXT);
  else if (isLastMember && hasCrusade) prompt(CRUSADE_RUNS_TEXT);
  else
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      // The question also says how long the player must then wait before he can join another legion.
      content: TemplateReader.getLanguageById2(
        isLastMember ? LAST_LEAVES_TEXT : LEAVE_TEXT,
        LegionData.getExitLegionCDText(),
      ),
      okHandler: Callback.of(null, LegionLogic.sendExit),
    });
}
