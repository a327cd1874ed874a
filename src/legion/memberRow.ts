/*
 * Fills the columns that lists of members have in common, comparing each member with the player's
 * uid and the clock in `CharData`.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { postName } from '../core/names';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { LegionMemberData } from './LegionMemberData';

/**
 * The least that a row must offer, so that rows of differently built lists fit it.
 */
interface MemberRow {
  name: string;
  data: unknown;
  setPage(controller: 'online' | 'row', page: number | boolean): void;
  getChild(name: 'com_userhead'): UiOf<'Common/player_head'>;
  getChild(name: 'text_name' | 'text_job' | 'text_state'): { text: string };
}

/** Page of the controller `online` for the player himself. The others are 0 (offline) and 1 (online). */
const OWN_PAGE = 2;
const LONGEST_ABSENCE_SECONDS = 7 * DAY;

/** Draws the columns that all lists of members share: head, name, post and online state. */
export function drawMemberRow(row: MemberRow, index: number, member: LegionMemberData): void {
  const { m_nUID: uid, m_nState: onlineState } = member;
  const { playerUid, time } = CharData;
  // Capped at a week: someone who has been away for 10 days is shown as away for 7.
  const secondsAway = Math.min(LONGEST_ABSENCE_SECONDS, time - member.m_nLastLoginTime);
  row.data = uid;
  row.name = `member_${uid}`;
  // The player's own page wins over his online state, which then shows only in `text_state`.
  row.setPage('online', uid === playerUid ? OWN_PAGE : onlineState);
  // Alternates between 0 and 1, so neighbouring rows differ.
  row.setPage('row', index % 2);
  PlayerHeadFrameLogic.showHeadOf(row.getChild('com_userhead'), member.m_strHead);
  row.getChild('text_name').text = member.m_strName;
  row.getChild('text_job').text = postName(member.m_nJob);
  row.getChild('text_state').text = onlineState
    ? TemplateReader.getLanguageById(Text.ONLINE)
    : ComFunConfig.frameTimeOffline(secondsAway);
}
