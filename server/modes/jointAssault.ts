import { HOUR } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { bossPower, MOST_ASSISTED, ROOM_PLACES } from '../../src/pve/jointAssault/assaultRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, takeAttempts, useAttempts } from './attempts';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { invitePlayers, inviteLegion } from '../social/chat';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { dailyCountsOf, countUpTo } from '../core/daily';
import { portraitOf } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { eachDay, renewWhenChanged } from '../core/renewals';
import { heroRows } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { findComputerPlayer, computerPlayersOf } from '../lords/computerPlayers';
import { isComputerPlayer, onlineUids } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, type Row, table } from '../core/tables';
import { stillPlays } from '../player/visits';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';
import { openStage } from '../battle/battleSetup';

// Joint assaults: up to some players meet in a room to fight the boss of a stage. Each member fights alone, but each
// victory weakens the boss for the others (`recordVictory`). Computer players have rooms, too, and join those of
// players. A player can also offer to assist others, for a smaller reward.

const ASSAULT = BattleType.COMBAT_TYPE_FB_DW;
const { INSTANCE_DW } = FunctionManageIdx;
const ASSISTS_A_DAY = 3;
const ASSISTS_COUNTER = 'assists';
const TO_WORLD = 1;
const TO_LEGION = 2;
const CHAT_LINKS = { [TO_WORLD]: 12, [TO_LEGION]: 70 };
const SECONDS_BETWEEN_INVITATIONS = 60;
/**
 * Seconds until a computer player in a room has won its battle. `hasWon` adds up to 29 seconds, depending on the uid.
 */
const SECONDS_UNTIL_FOUGHT = 20;
/** A computer player beats a boss with up to this many times his power. */
const MOST_BOSS_POWER = 1.5;
const COMPUTER_PLAYER_ROOMS = 4;
/** Share of the players who offer to assist, but are not rewarded in an hour. */
const SHARE_WITHOUT_REWARD = 0.75;
const SECONDS_OFFLINE = 300;
/** `type` of the request by which the client reports that the player has seen today's tip. */
const TIP_SEEN = 2;
const PASSWORD = /^\d{0,6}$/;
const HIDDEN_PASSWORD = '*';
const ASSIST_MAIL = 1102;

interface Member {
  uid: number;
  /**
   * Whether the member has joined as an assistant. An assistant needs no attempt, but uses up one of the day's assists
   * and gets the smaller reward.
   */
  assists: boolean;
  /** When the member joined, in server seconds. */
  since: number;
  won: boolean;
}

/** A team that fights the boss of a stage. */
interface Room {
  uid: number;
  /** Id of the stage. */
  pass: number;
  password: string;
  /** The first member leads the team. */
  members: Member[];
  /** Texts of all members, as they were last sent to the room. When a text changes, the room is sent again. */
  told: string;
}

interface Assault {
  /** The highest stage that the player has won. */
  passed: number;
  /** Ids of the stages in which the player offers to assist. */
  offers: number[];
  /** When the player can invite others again, by `TO_WORLD` and `TO_LEGION`. */
  invitedAt: Record<number, number>;
}

interface Rooms {
  last: number;
  all?: Record<string, Room>;
}

const SLICE = 'assaultRooms';
const noRooms = (): Rooms => ({ last: 0 });
/** The rooms, for changes that are saved. `lookAtRooms` only reads them. */
const roomsOf = (server: GameServer) => (server.world.slice(SLICE, noRooms).all ??= {});
const lookAtRooms = ({ world }: GameServer): Room[] => Object.values((world.look(SLICE, noRooms) as Rooms).all ?? {});
export const jointAssaultOf = (player: Player): Assault =>
  player.slice('jointAssault', () => ({ passed: 0, offers: [], invitedAt: {} }));
const roomWith = ({ server, player }: Pick<Context, 'server' | 'player'>) =>
  Object.values(roomsOf(server)).find(({ members }) => members.some(({ uid }) => uid === player.uid));
const assistsLeft = ({ player, now }: Context) => ASSISTS_A_DAY - (dailyCountsOf(player, now)[ASSISTS_COUNTER] ?? 0);

/** Hero who leads the enemies of a stage, the same for all players. */
const chiefOf = (pass: number) => heroRows()[(pass * 17 + 5) % heroRows().length].id;

/** Whether a member has beaten the boss. A computer player does so after some seconds, if he is strong enough. */
function hasWon(server: GameServer, { pass: stage }: Room, member: Member): boolean {
  if (!isComputerPlayer(member.uid)) return member.won;
  const power = attributesOf(server.playerByUid(member.uid)!)[POWER];
  const isOver = server.now - member.since > SECONDS_UNTIL_FOUGHT + (member.uid % 30);
  return isOver && MOST_BOSS_POWER * power > row('FB_TEAM_WORD', stage)!.power_show;
}

/** Writes a member for the client as "uid,portrait,name,power,has won,level,assists". */
function memberText(server: GameServer, room: Room, member: Member): string {
  const player = server.playerByUid(member.uid)!;
  const { [POWER]: power, [LEVEL]: level } = attributesOf(player);
  return [
    member.uid,
    portraitOf(player, server.now),
    profileOf(player).name,
    power,
    Number(hasWon(server, room, member)),
    level,
    Number(member.assists),
  ].join(',');
}

const roomInfo = (server: GameServer, room: Room, isInside = true) => ({
  uid: room.uid,
  instId: room.pass,
  password: isInside ? room.password : room.password && HIDDEN_PASSWORD,
  otherInfos: room.members.map((member) => memberText(server, room, member)),
});

/** The player's progress in the joint assaults, his attempts and his room, for the client. */
function mainInfo(context: Context) {
  const { player, server } = context;
  const { passed, invitedAt } = jointAssaultOf(player);
  const room = roomWith(context);
  const stages = [...table('FB_TEAM_WORD').keys()];
  return {
    id: passed,
    uid: room?.uid ?? 0,
    wordTime: invitedAt[TO_WORLD] ?? 0,
    factionTime: invitedAt[TO_LEGION] ?? 0,
    npcData: Object.fromEntries(stages.map((stage) => [stage, String(chiefOf(Number(stage)))])),
    surplusCount: attemptsLeft(context, ASSAULT),
    surplusAssistCount: assistsLeft(context),
    info: room && roomInfo(server, room),
  };
}

const sendMainInfo = (context: Context) => context.push('ProtoOrganize_OrganizeGetMainInfoReq', mainInfo(context));

/** Sends the room to its members. `requester` is left out, because he gets it in the reply to his request. */
function sendRoom(server: GameServer, room: Room, requester?: Player): void {
  const info = roomInfo(server, room);
  roomsOf(server)[room.uid].told = info.otherInfos.join();
  for (const { uid } of room.members) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player && player !== requester)
      changePlayer(server, player, (context) => context.push('ProtoOrganize_OrganizeGetInfoReq', { info }));
  }
}

/** Removes a member from his room. The room closes when only computer players are left. */
function removeMember(server: GameServer, { uid: roomUid }: Room, memberUid: number, requester?: Player): void {
  // The room in the argument may come from `lookAtRooms`, which must not be changed.
  const room = roomsOf(server)[roomUid];
  room.members = room.members.filter(({ uid }) => uid !== memberUid);
  if (room.members.some(({ uid }) => !isComputerPlayer(uid))) sendRoom(server, room, requester);
  else delete roomsOf(server)[roomUid];
}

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
    sendRoom(server, room, server.playerByUid(winner.uid)!);
    return;
  }
  delete roomsOf(server)[room.uid];
  for (const { uid } of otherPlayers) changePlayer(server, server.playerByUid(uid)!, sendMainInfo);
}

function newRoom(server: GameServer, pass: number, password: string, members: Member[]): Room {
  const room = { uid: ++server.world.slice(SLICE, noRooms).last, pass, password, members, told: '' };
  return (roomsOf(server)[room.uid] = room);
}

const newMember = (uid: number, since: number, assists = false): Member => ({
  uid,
  assists,
  since,
  won: false,
});

/** Returns a stage of the joint assaults if the player may fight there. */
function needStage({ player }: Context, id: number): Row<'FB_TEAM_WORD'> {
  const stage = row('FB_TEAM_WORD', id);
  need(stage && isOpen(player, INSTANCE_DW), Text.NOT_OPEN);
  const { passed } = jointAssaultOf(player);
  need(id <= passed + 1, Text.STAGES_BEFORE_FIRST);
  need(attributesOf(player)[LEVEL] >= stage.userLv || id <= passed);
  return stage;
}

on('ProtoOrganize_OrganizeGetMainInfoReq', (_request, context) => mainInfo(context));

/** Goods with a stage (`fblv`) are for players who have won there. */
restrictShop(GameDataConfig.SHOP_TYPE_FB_DW, ({ player }, { fblv: stage }) => jointAssaultOf(player).passed >= stage);

renewWhenChanged('ProtoOrganize_OrganizePopupReq', eachDay);
/** Each day the client shows a tip until the player has seen it. */
on('ProtoOrganize_OrganizePopupReq', ({ type }, context) => {
  const today = dailyCountsOf(context.player, context.now);
  if (type === TIP_SEEN) today.assaultTip = 1;
  return { state: Number(!today.assaultTip && isOpen(context.player, INSTANCE_DW)) };
});

on('ProtoOrganize_OrganizeGetInfoReq', ({ uid: roomUid }, { server, player }) => {
  const room = roomsOf(server)[roomUid];
  const isInside = room?.members.some(({ uid }) => uid === player.uid);
  return { info: room && roomInfo(server, room, isInside) };
});

on('ProtoOrganize_OrganizeCreateRoomReq', ({ instId, password }, context) => {
  const { server, player } = context;
  needStage(context, instId);
  need(PASSWORD.test(password) && !roomWith(context));
  need(attemptsLeft(context, ASSAULT) > 0, Text.NO_ATTEMPT_LEFT);
  return { info: roomInfo(server, newRoom(server, instId, password, [newMember(player.uid, server.now)])) };
});

/** Whether a player is strong enough to assist in a stage: he needs its level and half of its power. */
function canHelp(player: Player, stage: number): boolean {
  const { userLv: neededLevel, power_show: bossPower } = row('FB_TEAM_WORD', stage)!;
  const { [LEVEL]: level, [POWER]: power } = attributesOf(player);
  return level >= neededLevel && 2 * power >= bossPower;
}

/** Opens rooms of one or two computer players, so that a player always finds some to join. */
function addComputerPlayerRooms({ server }: Context, stage: number): void {
  const roomsToJoin = lookAtRooms(server).filter(
    ({ pass, members }) => pass === stage && members.every(({ uid }) => isComputerPlayer(uid)),
  );
  const candidates = computerPlayersOf(server).filter((lord) => canHelp(lord, stage));
  const takeRandom = () => candidates.splice(Math.floor(Math.random() * candidates.length), 1);
  for (let missing = COMPUTER_PLAYER_ROOMS - roomsToJoin.length; missing > 0 && candidates.length; missing--) {
    const lords = Array.from({ length: 1 + (missing % 2) }, takeRandom).flat();
    const members = lords.map(({ uid }) => newMember(uid, server.now));
    newRoom(server, stage, '', members);
  }
}

/** Lists the rooms that the player can join in a stage. */
on('ProtoOrganize_OrganizeGetTabulationInfoReq', ({ id: stage }, context) => {
  needStage(context, stage);
  addComputerPlayerRooms(context, stage);
  return {
    infos: lookAtRooms(context.server)
      .filter(({ pass, members }) => pass === stage && members.length)
      .map((room) => roomInfo(context.server, room, false)),
  };
});

/** Adds the player to a room. Without an attempt he can only assist, in a stage that he has already won. */
on('ProtoOrganize_OrganizeJoinRoomReq', ({ uid: roomUid, password }, context) => {
  const { server, player } = context;
  const room = roomsOf(server)[roomUid];
  need(room, Text.TEAM_IS_GONE);
  need(room.members.length < ROOM_PLACES, Text.TEAM_IS_FULL);
  need(!roomWith(context), Text.IN_ANOTHER_TEAM);
  needStage(context, room.pass);
  need(room.password === password, Text.WRONG_PASSWORD);
  const assists = attemptsLeft(context, ASSAULT) <= 0;
  const canAssist = room.pass <= jointAssaultOf(player).passed && assistsLeft(context) > 0;
  need(!assists || canAssist, Text.NO_ATTEMPT_LEFT);
  room.members.push(newMember(player.uid, server.now, assists));
  sendRoom(server, room, player);
  return { info: roomInfo(server, room) };
});

on('ProtoOrganize_OrganizeQuitRoomReq', (_request, context) => {
  const room = roomWith(context);
  if (room) removeMember(context.server, room, context.player.uid, context.player);
});

/** Returns the room that the player leads. Refuses if he leads none. */
function needOwnRoom(context: Context): Room {
  const room = roomWith(context);
  need(room, Text.TEAM_IS_GONE);
  const isLeader = room.members[0].uid === context.player.uid;
  need(isLeader);
  return room;
}

on('ProtoOrganize_OrganizeKickReq', ({ kickUid }, context) => {
  const { server, player } = context;
  const room = needOwnRoom(context);
  const member = room.members.find(({ uid }) => uid === Number(kickUid));
  need(member && member.uid !== player.uid && !hasWon(server, room, member));
  removeMember(server, room, member.uid);
  const removedPlayer = isComputerPlayer(member.uid) ? null : server.playerByUid(member.uid);
  if (removedPlayer) changePlayer(server, removedPlayer, sendMainInfo);
});

on('ProtoOrganize_OrganizeModifyPasswordReq', ({ password }, context) => {
  need(PASSWORD.test(password));
  const room = needOwnRoom(context);
  room.password = password;
  sendRoom(context.server, room, context.player);
  return { password };
});

/** Invites all players or the player's legion to his room, by a chat message. */
on('ProtoOrganize_OrganizeRecruitReq', ({ type: audience }, context) => {
  const { player, now } = context;
  const room = roomWith(context);
  const { invitedAt } = jointAssaultOf(player);
  need(room && (audience === TO_WORLD || audience === TO_LEGION) && (invitedAt[audience] ?? 0) <= now);
  const legion = legionOf(context);
  need(audience === TO_WORLD || legion, Text.JOIN_LEGION_FIRST);
  invitedAt[audience] = Math.floor(now) + SECONDS_BETWEEN_INVITATIONS;
  const value = [room.uid, room.pass];
  const params = [profileOf(player).name];
  if (audience === TO_WORLD) invitePlayers(context, CHAT_LINKS[audience], value.join(':'), params);
  else inviteLegion(context, legion!, CHAT_LINKS[audience], value, params);
  sendMainInfo(context);
});

/** Lets a computer player join, unless the room is full or has a password. */
on('ProtoOrganize_OrganizeSearchAssistPlayerReq', (_request, context) => {
  const { server } = context;
  const room = roomWith(context);
  if (!room) return {};
  const canBeJoined = room.members.length < ROOM_PLACES && !room.password;
  const isFree = (lord: Player) => canHelp(lord, room.pass) && !roomWith({ server, player: lord });
  const helper = canBeJoined ? findComputerPlayer(server, Math.random, isFree) : null;
  if (helper) {
    room.members.push(newMember(helper.uid, server.now, true));
    sendRoom(server, room, context.player);
  }
  return { info: roomInfo(server, room) };
});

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
    const { lv: level, power_show: fullPower } = row('FB_TEAM_WORD', stage)!;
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
  /** Gives the reward for beating the boss of a room, and records the victory in the room. */
  end(context, { instId: stage, stars: isWon, stake }) {
    if (!isWon) return;
    const { server, player } = context;
    const assault = jointAssaultOf(player);
    const { item: firstReward, rewards_show: usualReward, rewards_help: helpersReward } = row('FB_TEAM_WORD', stage)!;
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

// Offers to assist, and removal of absent members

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

/** Uids of the players who offer to assist, and the hour in which some of them were last rewarded. */
const helpersOf = ({ world }: GameServer) => world.slice('assaultHelpers', () => ({ uids: [] as number[], hour: 0 }));

/** Server time at which a member was last online. Not saved: after a restart the time counts from zero. */
const seenAt = new WeakMap<Member, number>();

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
