import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { bossPower } from '../../src/pve/jointAssault/assaultRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, takeAttempts, useAttempts } from './attempts';
import { onBattle } from '../battle/battles';
import { councilSweeps } from './council';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { isComputerPlayer } from '../core/uids';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { existingRow, numberSetting, row } from '../core/tables';
import { existingPlayer } from '../core/Player';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { openStage } from '../battle/battleSetup';
import {
  INSTANCE_DW,
  ASSAULT,
  ASSISTS_COUNTER,
  type Member,
  type Room,
  roomsOf,
  jointAssaultOf,
  roomWith,
  assistsLeft,
  chiefOf,
  hasWon,
} from './jointAssaultRooms';
import './jointAssaultHelpers';
import { mainInfo, sendMainInfo, sendRoom } from './jointAssaultMessages';

// Joint assaults: up to some players meet in a room to fight the boss of a stage. Each member fights alone, but each
// victory weakens the boss for the others (`recordVictory`). `jointAssaultRequests` lets players find each other, and
// `jointAssaultHelpers` has those who offer to assist others for a smaller reward.

on('ProtoOrganize_OrganizeGetMainInfoReq', (_request, context) => mainInfo(context));

onBattle(ASSAULT, {
  /** Prepares the player's battle against the boss of his room. Other members who have won weaken the boss. */
  open(context, stage) {
    const { server, player } = context;
    const room = roomWith(context);
    need(room?.pass === stage, Text.TEAM_IS_GONE);
    const member = room.members.find(({ uid }) => uid === player.uid)!;
    need(!member.won, Text.FOUGHT_ALREADY);
    const attempts = member.assists ? assistsLeft(context) : attemptsLeft(context, ASSAULT);
    need(attempts > 0, Text.NO_ATTEMPT_LEFT);
    const { lv: level, power_show: fullPower } = existingRow('FB_TEAM_WORD', stage);
    const winners = room.members.filter((other) => other !== member && hasWon(server, room, other)).length;
    const power = bossPower(fullPower, winners, numberSetting(Setting.POWER_CUT_PER_HELPER));
    return openStage(player, ASSAULT, stage, { stage: `assault${stage}`, level, power, chief: chiefOf(stage) });
  },
  stake(context) {
    const room = roomWith(context);
    const member = room?.members.find(({ uid }) => uid === context.player.uid);
    return { room: room?.uid ?? 0, assists: !!member?.assists };
  },
  useAttempt(context, { stake: { assists } }) {
    const today = dailyCountsOf(context.player, context.now);
    if (assists) today[ASSISTS_COUNTER] = (today[ASSISTS_COUNTER] ?? 0) + 1;
    else takeAttempts(context, ASSAULT);
  },
  /**
   * Gives the reward for beating the boss of a room, and records the victory in the room. `stake` has the room at the
   * start of the battle, and whether the player only assists the others there.
   */
  end(context, { instId: stage, stars: isWon, stake }) {
    if (!isWon) return;
    const { server, player } = context;
    const assault = jointAssaultOf(player);
    const {
      item: firstReward,
      rewards_show: usualReward,
      rewards_help: helpersReward,
    } = existingRow('FB_TEAM_WORD', stage);
    const rewardOfFighter = stage > assault.passed ? firstReward : usualReward;
    const dropStr = stake.assists ? helpersReward : rewardOfFighter;
    assault.passed = Math.max(assault.passed, stage);
    give(context, dropStr);
    countChallenge(context, INSTANCE_DW);
    // The player may have left the room during the battle.
    const room = roomsOf(server)[stake.room];
    const member = room?.members.find(({ uid }) => uid === player.uid);
    if (room && member) recordVictory(server, room, member);
    sendMainInfo(context);
    return { dropStr };
  },
});

/**
 * Records a player's victory over the boss. The room closes when all its players have won; until then the victory
 * weakens the boss for the others.
 */
function recordVictory(server: GameServer, room: Room, winner: Member): void {
  winner.won = true;
  const otherPlayers = room.members.filter((member) => member !== winner && !isComputerPlayer(member.uid));
  const isStillNeeded = otherPlayers.some(({ won }) => !won);
  if (isStillNeeded) {
    // The winner himself receives the room with the end of his battle.
    sendRoom(server, room, existingPlayer(server, winner.uid));
    return;
  }
  delete roomsOf(server)[room.uid];
  for (const { uid } of otherPlayers) changePlayer(server, existingPlayer(server, uid), sendMainInfo);
}

councilSweeps.set(FBInteriorID.ZDFB, {
  purchase: ASSAULT,
  sweep(context, [id]) {
    const stage = row('FB_TEAM_WORD', Number(id));
    need(stage && stage.id <= jointAssaultOf(context.player).passed, Text.STAGES_BEFORE_FIRST);
    useAttempts(context, ASSAULT);
    give(context, stage.rewards_show);
    countChallenge(context, INSTANCE_DW);
    return stage.rewards_show;
  },
});

/** Goods with a stage (`fblv`) are for players who have won there. */
restrictShop(GameDataConfig.SHOP_TYPE_FB_DW, ({ player }, { fblv: stage }) => jointAssaultOf(player).passed >= stage);

renewWhenChanged('ProtoOrganize_OrganizePopupReq', eachDay);

/** `type` of the request by which the client reports that the player has seen today's tip. */
const TIP_SEEN = 2;

/** Each day the client shows a tip until the player has seen it. */
on('ProtoOrganize_OrganizePopupReq', ({ type }, context) => {
  const today = dailyCountsOf(context.player, context.now);
  if (type === TIP_SEEN) today.assaultTip = 1;
  return { state: Number(!today.assaultTip && isOpen(context.player, INSTANCE_DW)) };
});
