import { PAGE } from '../../src/pve/endlessTrial/endlessRules';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { endlessTrialOf, resetsUsed } from './endlessClimb';
import { type Shown, ENDLESS_RANKING } from './endlessRanking';

// A player's climb in the endless trial, as clients receive it.

on('ProtoCampaign_CampaignEndlessInfoReq', (_request, context) => trialInfo(context));

export const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignEndlessInfoReq', trialInfo(context));

/** The client receives at most this many other players, whose records are at most this many stages ahead. */
const MOST_PLAYERS_AHEAD = 2 * PAGE;
const STAGES_SHOWN_AHEAD = 2 * PAGE;

/** The player's climb for the client, with players a little ahead of him, whom it shows beside their stages. */
export function trialInfo(context: Context) {
  const { player, server } = context;
  const { high: record, now: nextStage, boxes: openedTreasuries, power: powerAtRecord } = endlessTrialOf(player);
  const playersAhead = server.standings
    .within(ENDLESS_RANKING, record, record + STAGES_SHOWN_AHEAD, MOST_PLAYERS_AHEAD)
    .filter(({ uid }) => uid !== player.uid);
  return {
    highPass: record,
    nowPass: nextStage,
    rewards: openedTreasuries.join(','),
    resetTimes: resetsUsed(context),
    endlessPassInfo: playersAhead.map(({ uid, score: [recordOfOther], shown: nameAndIcon }) => ({
      playerUid: uid,
      nowPass: recordOfOther + 1,
      ...(nameAndIcon as Shown),
    })),
    lastPassPower: powerAtRecord,
  };
}
