import { HOUR } from '../../src/core/day';
import { splitList } from '../../src/core/splitList';
import { MOST_ASSISTED } from '../../src/pve/jointAssault/assaultRules';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { isComputerPlayer, onlineUids } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { stillPlays } from '../player/visits';
import { translate } from '../core/translation';
import {
  ASSISTS_A_DAY,
  ASSISTS_COUNTER,
  type Member,
  lookAtRooms,
  jointAssaultOf,
  assistsLeft,
  canHelp,
} from './jointAssaultRooms';
import { memberText, removeMember, sendMainInfo, sendRoom } from './jointAssaultMessages';

// Players who offer to assist others in joint assaults. Each second, absent members are also removed from their rooms.

/** Share of the players who offer to assist, but are not rewarded in an hour. */
const SHARE_WITHOUT_REWARD = 0.75;
const SECONDS_OFFLINE = 300;
const ASSIST_MAIL = 1102;

everySecond((server) => {
  rewardHelpers(server);
  removeAbsentMembers(server);
  for (const room of lookAtRooms(server)) {
    const hasPlayers = room.members.some(({ uid }) => !isComputerPlayer(uid));
    if (hasPlayers && room.members.map((member) => memberText(server, room, member)).join() !== room.told)
      sendRoom(server, room);
  }
});

/** Every hour some of the players who offer to assist get the reward for it, as if others had accepted their help. */
function rewardHelpers(server: GameServer): void {
  const helpers = helpersOf(server);
  const hour = Math.floor(server.now / HOUR);
  if (helpers.hour === hour) return;
  helpers.hour = hour;

  for (const uid of helpers.uids) {
    const player = server.playerByUid(uid);
    const isChosen = player && stillPlays(server, uid) && Math.random() >= SHARE_WITHOUT_REWARD;
    if (!isChosen) continue;
    const stages = jointAssaultOf(player).offers.filter((stage) => canHelp(player, stage));
    const stage = row('FB_TEAM_WORD', stages[Math.floor(Math.random() * stages.length)]);
    const hasAssistLeft = () => countUpTo(dailyCountsOf(player, server.now), ASSISTS_COUNTER, ASSISTS_A_DAY);
    if (!stage || !hasAssistLeft()) continue;

    changePlayer(server, player, sendMainInfo);
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      template: ASSIST_MAIL,
      title: stage.name,
      text: stage.name,
      rewards: stage.rewards_help,
      sender: translate('The Chancellor'),
    });
  }
}

/**
 * Removes members who have been offline for some minutes. A member who has won stays while his victory still helps
 * another player.
 */
function removeAbsentMembers(server: GameServer): void {
  const online = onlineUids(server);
  for (const room of lookAtRooms(server))
    for (const member of room.members) {
      const { uid, won } = member;
      const lastSeen = seenAt.get(member);
      const isPresent = isComputerPlayer(uid) || online.has(uid);
      // A member has no `lastSeen` if he is new or the server has just started: count from now.
      if (!lastSeen || isPresent) {
        seenAt.set(member, server.now);
        continue;
      }
      const isAbsent = server.now - lastSeen > SECONDS_OFFLINE;
      const isHelping = won && room.members.some((other) => !isComputerPlayer(other.uid) && !other.won);
      if (isAbsent && !isHelping) removeMember(server, room, uid);
    }
}

/** Server time at which a member was last online. Not saved: after a restart the time counts from zero. */
const seenAt = new WeakMap<Member, number>();

/** Uids of the players who offer to assist, and the hour in which some of them were last rewarded. */
const helpersOf = ({ world }: GameServer) => world.slice('assaultHelpers', () => ({ uids: [] as number[], hour: 0 }));

on('ProtoOrganize_OrganizeGetAssistInstIdInfoReq', (_request, context) => ({
  assistInstIdStr: jointAssaultOf(context.player).offers.join(','),
  surplusAssistCount: assistsLeft(context),
}));

/** Sets the stages in which the player offers to assist. */
on('ProtoOrganize_OrganizeSetAssistInstIdInfoReq', ({ assistInstIdStr }, { player, server }) => {
  const assault = jointAssaultOf(player);
  const stages = splitList(assistInstIdStr).map(Number);
  const areValid = stages.every((stage) => row('FB_TEAM_WORD', stage) && stage <= assault.passed);
  need(stages.length <= MOST_ASSISTED && areValid);
  assault.offers = stages;
  const helpers = helpersOf(server);
  helpers.uids = helpers.uids.filter((uid) => uid !== player.uid).concat(stages.length ? player.uid : []);
});
