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
import { onBattle, openStage } from '../battle/battles';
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
import { findComputerPlayer, computerPlayersOf } from '../lords/lords';
import { isComputerPlayer, onlineUids } from '../core/uids';
import { MailKind, sendMail } from '../social/mails';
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

const TYPE = BattleType.COMBAT_TYPE_FB_DW;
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
const COMPUTER_PLAYER_ROOMS = 4;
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
  since: number;
  won: boolean;
}

interface Room {
  uid: number;
  pass: number;
  password: string;
  members: Member[];
  /** Texts of all members, as they were last sent to the room. When a text changes, the room is sent again. */
  told: string;
}

interface Assault {
  passed: number;
  /** Ids of the stages in which the player offers to assist. */
  offers: number[];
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

function hasWon(server: GameServer, { pass }: Room, member: Member): boolean {
  if (!isComputerPlayer(member.uid)) return member.won;
  const power = attributesOf(server.playerByUid(member.uid)!)[POWER];
  return (
    server.now - member.since > SECONDS_UNTIL_FOUGHT + (member.uid % 30) &&
    1.5 * power > row('FB_TEAM_WORD', pass)!.power_show
  );
}

function memberText(server: GameServer, room: Room, member: Member): string {
  const player = server.playerByUid(member.uid)!;
  const { name } = profileOf(player);
  const attributes = attributesOf(player);
  return [
    member.uid,
    portraitOf(player, server.now),
    name,
    attributes[POWER],
    Number(hasWon(server, room, member)),
    attributes[LEVEL],
    Number(member.assists),
  ].join(',');
}

const roomInfo = (server: GameServer, room: Room, isInside = true) => ({
  uid: room.uid,
  instId: room.pass,
  password: isInside ? room.password : room.password && HIDDEN_PASSWORD,
  otherInfos: room.members.map((member) => memberText(server, room, member)),
});

function mainInfo(context: Context) {
  const { player, server } = context;
  const assault = jointAssaultOf(player);
  const room = roomWith(context);
  return {
    id: assault.passed,
    uid: room?.uid ?? 0,
    wordTime: assault.invitedAt[TO_WORLD] ?? 0,
    factionTime: assault.invitedAt[TO_LEGION] ?? 0,
    npcData: Object.fromEntries([...table('FB_TEAM_WORD').keys()].map((pass) => [pass, String(chiefOf(Number(pass)))])),
    surplusCount: attemptsLeft(context, TYPE),
    surplusAssistCount: assistsLeft(context),
    info: room && roomInfo(server, room),
  };
}

const sendMainInfo = (context: Context) => context.push('ProtoOrganize_OrganizeGetMainInfoReq', mainInfo(context));

/** Sends the room to its members. The player `but` gets it in the reply to his request. */
function sendRoom(server: GameServer, room: Room, but?: Player): void {
  const info = roomInfo(server, room);
  roomsOf(server)[room.uid].told = info.otherInfos.join();
  for (const { uid } of room.members) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player && player !== but)
      changePlayer(server, player, (context) => context.push('ProtoOrganize_OrganizeGetInfoReq', { info }));
  }
}

function removeMember(server: GameServer, { uid: id }: Room, uid: number, but?: Player): void {
  const room = roomsOf(server)[id];
  room.members = room.members.filter((member) => member.uid !== uid);
  if (room.members.some((member) => !isComputerPlayer(member.uid))) sendRoom(server, room, but);
  else delete roomsOf(server)[room.uid];
}

/**
 * Records a victory. The room closes when all its players have won; until then the victory weakens the boss for the
 * others.
 */
function recordVictory(server: GameServer, room: Room, winner: Member): void {
  winner.won = true;
  const others = room.members.filter((one) => one !== winner && !isComputerPlayer(one.uid));
  if (others.some(({ won }) => !won)) {
    sendRoom(server, room, server.playerByUid(winner.uid)!);
    return;
  }
  delete roomsOf(server)[room.uid];
  for (const { uid } of others) changePlayer(server, server.playerByUid(uid)!, sendMainInfo);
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

/** Returns the stage if the player may fight it. */
function needStage({ player }: Context, id: number): Row<'FB_TEAM_WORD'> {
  const pass = row('FB_TEAM_WORD', id);
  need(pass && isOpen(player, INSTANCE_DW), Text.NOT_OPEN);
  need(id <= jointAssaultOf(player).passed + 1, Text.STAGES_BEFORE_FIRST);
  need(attributesOf(player)[LEVEL] >= pass.userLv || id <= jointAssaultOf(player).passed);
  return pass;
}

on('ProtoOrganize_OrganizeGetMainInfoReq', (_request, context) => mainInfo(context));

restrictShop(GameDataConfig.SHOP_TYPE_FB_DW, ({ player }, { fblv }) => jointAssaultOf(player).passed >= fblv);

renewWhenChanged('ProtoOrganize_OrganizePopupReq', eachDay);
on('ProtoOrganize_OrganizePopupReq', ({ type }, context) => {
  const seen = dailyCountsOf(context.player, context.now);
  if (type === TIP_SEEN) seen.assaultTip = 1;
  return { state: Number(!seen.assaultTip && isOpen(context.player, INSTANCE_DW)) };
});

on('ProtoOrganize_OrganizeGetInfoReq', ({ uid }, { server, player }) => {
  const room = roomsOf(server)[uid];
  const isInside = room?.members.some((one) => one.uid === player.uid);
  return { info: room && roomInfo(server, room, isInside) };
});

on('ProtoOrganize_OrganizeCreateRoomReq', ({ instId, password }, context) => {
  const { server, player } = context;
  needStage(context, instId);
  need(PASSWORD.test(password) && !roomWith(context));
  need(attemptsLeft(context, TYPE) > 0, Text.NO_ATTEMPT_LEFT);
  return { info: roomInfo(server, newRoom(server, instId, password, [newMember(player.uid, server.now)])) };
});

/** Whether a player is strong enough to assist in a stage: he needs its level and half of its power. */
function canHelp(player: Player, pass: number): boolean {
  const { userLv, power_show: power } = row('FB_TEAM_WORD', pass)!;
  const attributes = attributesOf(player);
  return attributes[LEVEL] >= userLv && 2 * attributes[POWER] >= power;
}

/** Opens rooms of computer players, so that a player always finds some to join. */
function addComputerPlayerRooms({ server }: Context, pass: number): void {
  const openRooms = lookAtRooms(server).filter(
    (room) => room.pass === pass && room.members.every(({ uid }) => isComputerPlayer(uid)),
  );
  const fit = computerPlayersOf(server).filter((lord) => canHelp(lord, pass));
  for (let missing = COMPUTER_PLAYER_ROOMS - openRooms.length; missing > 0 && fit.length; missing--) {
    const team = Array.from(
      { length: 1 + (missing % 2) },
      () => fit.splice(Math.floor(Math.random() * fit.length), 1)[0],
    );
    newRoom(
      server,
      pass,
      '',
      team.filter(Boolean).map(({ uid }) => newMember(uid, server.now)),
    );
  }
}

on('ProtoOrganize_OrganizeGetTabulationInfoReq', ({ id }, context) => {
  needStage(context, id);
  addComputerPlayerRooms(context, id);
  return {
    infos: lookAtRooms(context.server)
      .filter(({ pass, members }) => pass === id && members.length)
      .map((room) => roomInfo(context.server, room, false)),
  };
});

on('ProtoOrganize_OrganizeJoinRoomReq', ({ uid, password }, context) => {
  const { server, player } = context;
  const room = roomsOf(server)[uid];
  need(room, Text.TEAM_IS_GONE);
  need(room.members.length < ROOM_PLACES, Text.TEAM_IS_FULL);
  need(!roomWith(context), Text.IN_ANOTHER_TEAM);
  needStage(context, room.pass);
  need(room.password === password, Text.WRONG_PASSWORD);
  const assists = attemptsLeft(context, TYPE) <= 0;
  need(!assists || (room.pass <= jointAssaultOf(player).passed && assistsLeft(context) > 0), Text.NO_ATTEMPT_LEFT);
  room.members.push(newMember(player.uid, server.now, assists));
  sendRoom(server, room, player);
  return { info: roomInfo(server, room) };
});

on('ProtoOrganize_OrganizeQuitRoomReq', (_request, context) => {
  const room = roomWith(context);
  if (room) removeMember(context.server, room, context.player.uid, context.player);
});

function ownRoom(context: Context): Room {
  const room = roomWith(context);
  need(room, Text.TEAM_IS_GONE);
  need(room.members[0].uid === context.player.uid);
  return room;
}

on('ProtoOrganize_OrganizeKickReq', ({ kickUid }, context) => {
  const { server, player } = context;
  const room = ownRoom(context);
  const kicked = room.members.find(({ uid }) => uid === Number(kickUid));
  need(kicked && kicked.uid !== player.uid && !hasWon(server, room, kicked));
  removeMember(server, room, kicked.uid);
  const other = isComputerPlayer(kicked.uid) ? null : server.playerByUid(kicked.uid);
  if (other) changePlayer(server, other, sendMainInfo);
});

on('ProtoOrganize_OrganizeModifyPasswordReq', ({ password }, context) => {
  need(PASSWORD.test(password));
  const room = ownRoom(context);
  room.password = password;
  sendRoom(context.server, room, context.player);
  return { password };
});

on('ProtoOrganize_OrganizeRecruitReq', ({ type }, context) => {
  const { player, now } = context;
  const room = roomWith(context);
  const assault = jointAssaultOf(player);
  need(room && (type === TO_WORLD || type === TO_LEGION) && (assault.invitedAt[type] ?? 0) <= now);
  const legion = legionOf(context);
  need(type === TO_WORLD || legion, Text.JOIN_LEGION_FIRST);
  assault.invitedAt[type] = Math.floor(now) + SECONDS_BETWEEN_INVITATIONS;
  const value = [room.uid, room.pass];
  const params = [profileOf(player).name];
  if (type === TO_WORLD) invitePlayers(context, CHAT_LINKS[type], value.join(':'), params);
  else inviteLegion(context, legion!, CHAT_LINKS[type], value, params);
  sendMainInfo(context);
});

/** Lets a computer player join, unless the room is full or has a password. */
on('ProtoOrganize_OrganizeSearchAssistPlayerReq', (_request, context) => {
  const { server } = context;
  const room = roomWith(context);
  if (!room) return {};
  if (room.members.length < ROOM_PLACES && !room.password) {
    const lord = findComputerPlayer(
      server,
      Math.random,
      (one) => canHelp(one, room.pass) && !roomWith({ server, player: one }),
    );
    if (lord) {
      room.members.push(newMember(lord.uid, server.now, true));
      sendRoom(server, room, context.player);
    }
  }
  return { info: roomInfo(server, room) };
});

onBattle(TYPE, {
  open(context, pass) {
    const { server, player } = context;
    const room = roomWith(context);
    need(room?.pass === pass, Text.TEAM_IS_GONE);
    const member = room.members.find(({ uid }) => uid === player.uid)!;
    need(!member.won, Text.FOUGHT_ALREADY);
    need((member.assists ? assistsLeft(context) : attemptsLeft(context, TYPE)) > 0, Text.NO_ATTEMPT_LEFT);
    const { lv: level, power_show } = row('FB_TEAM_WORD', pass)!;
    const helpers = room.members.filter((other) => other !== member && hasWon(server, room, other)).length;
    const power = bossPower(power_show, helpers, numberSetting(Setting.POWER_CUT_PER_HELPER));
    return openStage(player, TYPE, pass, { stage: `assault${pass}`, level, power, chief: chiefOf(pass) });
  },
  stake(context) {
    const room = roomWith(context);
    const member = room?.members.find(({ uid }) => uid === context.player.uid);
    return { room: room?.uid ?? 0, assists: !!member?.assists };
  },
  useAttempt(context, { stake: { assists } }) {
    const today = dailyCountsOf(context.player, context.now);
    if (assists) today[ASSISTS_COUNTER] = (today[ASSISTS_COUNTER] ?? 0) + 1;
    else takeAttempts(context, TYPE);
  },
  end(context, { instId: pass, stars, stake }) {
    if (!stars) return;
    const { server, player } = context;
    const template = row('FB_TEAM_WORD', pass)!;
    const assault = jointAssaultOf(player);
    const isFirst = pass > assault.passed;
    assault.passed = Math.max(assault.passed, pass);
    const dropStr = stake.assists ? template.rewards_help : isFirst ? template.item : template.rewards_show;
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
  purchase: TYPE,
  sweep(context, [id]) {
    const pass = row('FB_TEAM_WORD', Number(id));
    need(pass && pass.id <= jointAssaultOf(context.player).passed, Text.STAGES_BEFORE_FIRST);
    useAttempts(context, TYPE);
    give(context, pass.rewards_show);
    countChallenge(context, INSTANCE_DW);
    return pass.rewards_show;
  },
});

// Offers to assist, and removal of absent members

on('ProtoOrganize_OrganizeGetAssistInstIdInfoReq', (_request, context) => ({
  assistInstIdStr: jointAssaultOf(context.player).offers.join(','),
  surplusAssistCount: assistsLeft(context),
}));

on('ProtoOrganize_OrganizeSetAssistInstIdInfoReq', ({ assistInstIdStr }, { player, server }) => {
  const assault = jointAssaultOf(player);
  const offers = splitList(assistInstIdStr).map(Number);
  need(offers.length <= MOST_ASSISTED && offers.every((pass) => row('FB_TEAM_WORD', pass) && pass <= assault.passed));
  assault.offers = offers;
  const helpers = server.world.slice('assaultHelpers', () => ({ uids: [] as number[], hour: 0 }));
  helpers.uids = helpers.uids.filter((uid) => uid !== player.uid).concat(offers.length ? player.uid : []);
});

/** Every hour some of the players who offer to assist get the reward for it by mail. */
function rewardHelpers(server: GameServer): void {
  const helpers = server.world.slice('assaultHelpers', () => ({ uids: [] as number[], hour: 0 }));
  const hour = Math.floor(server.now / HOUR);
  if (helpers.hour === hour) return;
  helpers.hour = hour;
  for (const uid of helpers.uids) {
    const player = server.playerByUid(uid);
    if (!player || !stillPlays(server, uid) || Math.random() < 0.75) continue;
    const offers = jointAssaultOf(player).offers.filter((pass) => canHelp(player, pass));
    const pass = row('FB_TEAM_WORD', offers[Math.floor(Math.random() * offers.length)]);
    if (!pass || !countUpTo(dailyCountsOf(player, server.now), ASSISTS_COUNTER, ASSISTS_A_DAY)) continue;
    changePlayer(server, player, sendMainInfo);
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      template: ASSIST_MAIL,
      title: pass.name,
      text: pass.name,
      rewards: pass.rewards_help,
      sender: translate('The Chancellor'),
    });
  }
}

/** Server time at which a member was last online. Not saved: after a restart the time counts from zero. */
const seenAt = new WeakMap<Member, number>();

/**
 * Removes members who have been offline for some minutes. A member who has won stays while his victory still helps
 * another player.
 */
function removeAbsentMembers(server: GameServer): void {
  const there = onlineUids(server);
  for (const room of lookAtRooms(server))
    for (const one of room.members) {
      const last = seenAt.get(one);
      if (!last || isComputerPlayer(one.uid) || there.has(one.uid)) seenAt.set(one, server.now);
      else if (
        server.now - last > SECONDS_OFFLINE &&
        !(one.won && room.members.some(({ uid, won }) => !isComputerPlayer(uid) && !won))
      )
        removeMember(server, room, one.uid);
    }
}

everySecond((server) => {
  rewardHelpers(server);
  removeAbsentMembers(server);
  for (const room of lookAtRooms(server))
    if (
      room.members.some(({ uid }) => !isComputerPlayer(uid)) &&
      room.members.map((one) => memberText(server, room, one)).join() !== room.told
    )
      sendRoom(server, room);
});
