import { GameDataConfig } from '../../src/core/GameDataConfig';
import { changeAttribute } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { afterEachReply, on, onPlayerOffline, onLogin } from '../core/handlers';
import { type Legion, legionOf, legionPowers, membershipOf } from './legions';
import { sendGreetings, legionInfo, onLegionInfo, sendToLegion } from './legionMessages';
import { earnPrestige } from './prestige';
import { onItemType, parseRewards } from '../player/rewards';
import { sendPrestige } from './legionPrestige';
import { backgroundOf } from './legionList';

// What members receive of their own legion (`ownInfo`), and what they bring to it: experience, merit and prestige.
// `sendLegionInfo` sends each change to all members. `legionMembers` has the list of members, and `legionList` what all
// players see of each legion.

const MERIT = GameDataConfig.RESOURCE_ID_JUN_GONG;

// Info about legions for clients

onLegionInfo(({ server, player }, legion) => ({
  factionUid: legion.uid,
  name: legion.name,
  lv: legion.level,
  exp: legion.exp,
  membersNum: Object.keys(legion.members).length,
  myJobTitle: legion.members[player.uid].job,
  joinFactionTime: legion.members[player.uid].joined,
  notice: legion.notice,
  factionIconId: backgroundOf(legion),
  factionIconName: legion.tag,
  iconStr: legion.flag,
  exploit: legion.members[player.uid].contribution,
  fame: legion.fame,
  rank: legionRankOf(server, legion),
  // Clients show a new member the welcome message until he has read it.
  pageStatus: Number(membershipOf(player).welcomed === legion.uid),
}));

/** The rank of a legion by power, from 1. */
export function legionRankOf(server: GameServer, { uid }: Legion): number {
  const powers = legionPowers(server);
  return 1 + Object.values(powers).filter((power) => power > powers[uid]).length;
}

/** The player's legion, and how often he has left one. `info` is empty if he has no legion. */
export function ownInfo(context: Context) {
  const legion = legionOf(context);
  return { info: legion ? legionInfo(context, legion) : {}, leaveNum: membershipOf(context.player).left };
}

/** Sends each member the new info of the legion. */
export function sendLegionInfo(server: GameServer, legion: Legion): void {
  sendToLegion(server, legion, (context) => context.push('ProtoFaction_FactionGetInfoReq', ownInfo(context)));
}

/** Sends the legion's info to one member, after a change that concerns only him. */
export const sendOwnInfo = (context: Context): void =>
  context.pushAfter('ProtoFaction_FactionGetInfoReq', ownInfo(context));

onLogin(sendGreetings);
on('ProtoFaction_FactionGetInfoReq', (_request, context) => ownInfo(context));

const noteLastSeen = (context: Context) => {
  const member = legionOf(context)?.members[context.player.uid];
  if (member) member.seen = Math.floor(context.now);
};
onLogin(noteLastSeen);
onPlayerOffline(noteLastSeen);

// Legion experience and merit that members bring

/** Legion experience that one member can bring in a day. */
const MOST_EXPERIENCE_A_DAY = 1000;

const experienceLeftToday = ({ player, now }: Context) =>
  MOST_EXPERIENCE_A_DAY - (dailyCountsOf(player, now).legionExperience ?? 0);
onLegionInfo((context) => ({ remainExp: experienceLeftToday(context) }));

/** Merit and prestige belong to the player and also count for his legion. Experience belongs to the legion only. */
onItemType(GameDataConfig.ITEM_TYPE_LEGION, (context, id, count) => {
  const { server, player } = context;
  const legion = legionOf(context);
  if (id === GameDataConfig.RESOURCE_ID_LEGION_EXP) {
    if (legion) addExperience(context, legion, count);
    return;
  }
  changeAttribute(context, id, count);
  if (legion && id === MERIT) legion.members[player.uid].contribution += count;
  if (legion && id === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE) {
    earnPrestige(server, legion, count, player.uid);
    sendPrestige(server, legion);
  }
});

/** Adds experience that a member brings, up to his limit for today. */
function addExperience(context: Context, legion: Legion, count: number): void {
  const gained = Math.min(count, experienceLeftToday(context));
  const today = dailyCountsOf(context.player, context.now);
  today.legionExperience = (today.legionExperience ?? 0) + gained;
  legion.exp += gained;
  sendLegionInfo(context.server, legion);
}

/** Sends a member his new contribution when he has received merit. */
afterEachReply((context) => {
  if (parseRewards(context.given.join()).some(({ id }) => id === MERIT) && legionOf(context)) sendOwnInfo(context);
});
