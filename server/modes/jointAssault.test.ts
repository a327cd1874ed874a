/*
 * Tests the rooms in which players fight a boss together, with two players on one server. `own`
 * sends requests through `ask` and `fight`, while `friend` acts through `asFriend`, so both see
 * the same rooms. Time passes only when a test moves `server.now` and calls `passSecond`, which
 * runs the periodic work such as removing absent members.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { BattleType } from '../../src/core/BattleType';
import { HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import type { RequestName } from '../../src/proto/Proto';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { attemptsLeft } from './attempts';
import { Context } from '../core/Context';
import './jointAssault';
import './jointAssaultRequests';
import type { Player } from '../core/Player';
import { passSecond } from '../core/seconds';
import { row } from '../core/tables';
import { newPlayer } from '../testing/newPlayer';
import { fighter } from '../testing/fighter';
import { replyTo } from '../testing/answerOf';

const TYPE = BattleType.COMBAT_TYPE_FB_DW;
let own: ReturnType<typeof fighter>;
let friend: Player;

/**
 * Answers a request as the friend, in a new context on the same server. A refusal is thrown here,
 * whereas `ask` returns it in `refused`.
 */
const asFriend = (name: Extract<RequestName, `ProtoOrganize_${string}`>, request: object) =>
  replyTo(name, request, new Context(own.server, friend)) as {
    info: { uid: number; password: string; otherInfos: string[] };
  };

beforeEach(() => {
  // A weak boss: these tests are about the room, not the battle.
  row('FB_TEAM_WORD', 1)!.power_show = 150_000;
  own = fighter();
  friend = newPlayer(8);
  attributesOf(friend)[LEVEL] = 60;
  const { playerByUid } = own.server;
  // The friend isn't among the fighter's own players, so a lookup of uid 8 is caught here and all
  // others go to the earlier function.
  own.server.playerByUid = (uid) => (uid === 8 ? friend : playerByUid(uid));
});

/**
 * Reads the attempts anew at each call, so values from before and after a battle can be compared.
 */
const left = () => attemptsLeft(new Context(own.server, own.player), TYPE);

it('each member of a team fights the same enemy and is rewarded once', () => {
  const { ask, fight } = own;
  const create = (instId: number, password = '') => ask('ProtoOrganize_OrganizeCreateRoomReq', { instId, password });
  // Without a room there is no battle, even for the first stage.
  expect(fight(TYPE, 1)).toBe('closed');
  // Stage 2 needs a victory in stage 1. The same request succeeds at the end of this test.
  expect(create(2).refused).toBe(true);
  // A password with a letter is refused.
  expect(create(1, '12x').refused).toBe(true);
  const { info } = create(1, '77').reply;
  // The player is already in a room and can't create a second one.
  expect(create(1).refused).toBe(true);
  expect(() => asFriend('ProtoOrganize_OrganizeJoinRoomReq', { uid: info.uid, password: '78' })).toThrow(
    `refused with ${Text.WRONG_PASSWORD}`,
  );
  expect(asFriend('ProtoOrganize_OrganizeJoinRoomReq', { uid: info.uid, password: '77' }).info.otherInfos).toHaveLength(
    2,
  );

  const attempts = left();
  // The room is for stage 1, so its members can't fight stage 2 from it.
  expect(fight(TYPE, 2)).toBe('closed');
  expect(fight(TYPE, 1)).toBeGreaterThan(0);
  expect(left()).toBe(attempts - 1);
  // This member has already won in this room, so another battle is refused although the room still
  // exists.
  expect(fight(TYPE, 1)).toBe('closed');
  // The room stays open for the friend, and now his boss is weaker.
  const room = ask('ProtoOrganize_OrganizeGetInfoReq', { uid: info.uid }).reply.info;
  // The fifth field of a member's text tells whether he has won: 1 for the player, 0 for the
  // friend.
  expect(room.otherInfos.map((text: string) => text.split(',')[4])).toEqual(['1', '0']);
  // Uid 7 is the player himself, who can't remove himself this way. He has to quit the room
  // instead.
  expect(ask('ProtoOrganize_OrganizeKickReq', { kickUid: 7n }).refused).toBe(true);
  expect(ask('ProtoOrganize_OrganizeKickReq', { kickUid: 8n }).refused).toBeUndefined();
  expect(ask('ProtoOrganize_OrganizeGetMainInfoReq').reply).toMatchObject({ id: 1, uid: info.uid });
  ask('ProtoOrganize_OrganizeQuitRoomReq', { uid: info.uid });
  expect(create(2).refused).toBeUndefined();
});

it('shows the password of a room only to its members', () => {
  const { uid } = own.ask('ProtoOrganize_OrganizeCreateRoomReq', { instId: 1, password: '77' }).reply.info;
  const password = () => asFriend('ProtoOrganize_OrganizeGetInfoReq', { uid }).info.password;
  // The friend hasn't joined yet, so he gets a mask instead of the password.
  expect(password()).toBe('*');
  asFriend('ProtoOrganize_OrganizeJoinRoomReq', { uid, password: '77' });
  expect(password()).toBe('77');
});

it('finds no helpers as long as the world has no computer players', () => {
  // The number alone provides no helpers: after the search, the room still has its creator as the
  // only member.
  own.server.computerPlayers = 50;
  own.ask('ProtoOrganize_OrganizeCreateRoomReq', { instId: 1, password: '' });
  const { info } = own.ask('ProtoOrganize_OrganizeSearchAssistPlayerReq').reply;
  expect(info.otherInfos).toHaveLength(1);
});

it.each([false, true])(
  'both members of a room are rewarded, even if the first removes the other during his battle: %s',
  (isSentAway) => {
    const { ask, player, server } = own;
    const received: unknown[] = [];
    const listener = { player: friend, push: (name: string, body: object) => received.push({ name, body }) };
    // Pushes to the friend are recorded, so that the test can check the last message he got.
    Object.assign(server, { everyone: [{ player, push: () => {} }, listener] });
    const { uid } = asFriend('ProtoOrganize_OrganizeCreateRoomReq', { instId: 1, password: '' }).info;
    ask('ProtoOrganize_OrganizeJoinRoomReq', { uid, password: '' });
    const attempts = left();
    // The battle starts here and ends with `CampaignBattleCallBack` below. The removal falls
    // between the two, when the player's reward is still pending.
    ask('ProtoCampaign_CampaignBatValidReq', { type: TYPE, instId: 1, params: String(uid) });
    if (isSentAway) asFriend('ProtoOrganize_OrganizeKickReq', { kickUid: 7n });
    // The friend has won already and is still in the room.
    const rooms = server.world.slice('assaultRooms', () => ({
      all: {} as Record<string, { members: { won: boolean }[] }>,
    }));
    // The friend created the room, so he is its first member. His victory is set directly in the
    // shared state instead of being fought.
    rooms.all[uid].members[0].won = true;
    const { dropStr } = ask('ProtoCampaign_CampaignBattleCallBackReq', { type: TYPE, instId: 1, star: 3 }).reply;
    // The reward and the used attempt are the same in both cases, whether or not the player is
    // still a member.
    expect([dropStr, left()]).toEqual([expect.stringContaining('3:'), attempts - 1]);
    // After a removal the player's victory leaves the friend's room as it is. Otherwise both
    // members have now won, and the friend is told that he has no room, with uid 0.
    if (isSentAway) expect(rooms.all[uid].members).toHaveLength(1);
    else expect(received.at(-1)).toMatchObject({ name: 'ProtoOrganize_OrganizeGetMainInfoReq', body: { uid: 0 } });
  },
);

it('a member who goes offline leaves the room to the others', () => {
  const { ask, server } = own;
  const listeners = [own.player, friend].map((player) => ({ player, push: () => {} }));
  Object.assign(server, { everyone: listeners });
  const { info } = ask('ProtoOrganize_OrganizeCreateRoomReq', { instId: 1, password: '' }).reply;
  asFriend('ProtoOrganize_OrganizeJoinRoomReq', { uid: info.uid, password: '' });
  // Moves the clock, runs the work of one second and returns the uids in the room, or undefined if
  // it is gone. `parseInt` reads the uid at the start of each member's text and stops at the
  // comma.
  const later = (seconds: number) => {
    server.now += seconds;
    passSecond(server);
    const room = ask('ProtoOrganize_OrganizeGetInfoReq', { uid: info.uid }).reply.info;
    return room?.otherInfos.map((text: string) => parseInt(text));
  };
  // Waiting alone removes nobody: both players are still listed in `everyone`.
  expect(later(1000)).toEqual([7, 8]);
  // `server.everyone` is this same array, so removing the first entry takes the player offline.
  listeners.shift();
  expect(later(60)).toEqual([7, 8]);
  // After 60 seconds offline he was still a member, but after 360 in all he is not.
  expect(later(300)).toEqual([8]);
  listeners.shift();
  // With the last member gone too, the room itself is removed.
  expect(later(400)).toBeUndefined();
});

it('players can offer to assist in three stages that they have won, and helpers are found among those strong enough', () => {
  const { ask, player, server } = own;
  const offer = (assistInstIdStr: string) => ask('ProtoOrganize_OrganizeSetAssistInstIdInfoReq', { assistInstIdStr });
  // The player hasn't passed any stage yet, so he can't offer help in stage 1.
  expect(offer('1').refused).toBe(true);
  player.slice('jointAssault', () => ({ passed: 0 })).passed = 5;
  // All four stages are passed, so it is their number that is refused: three is the limit.
  expect(offer('1,2,3,4').refused).toBe(true);
  expect(offer('5,4,2').refused).toBeUndefined();
  expect(ask('ProtoOrganize_OrganizeGetAssistInstIdInfoReq').reply.assistInstIdStr).toBe('5,4,2');
  const push = vi.fn();
  Object.assign(server, { everyone: [{ player, push }] });
  // A fixed random number keeps chance out of whether the player is asked.
  vi.spyOn(Math, 'random').mockReturnValue(0.9);
  passSecond(server);
  expect(push).not.toHaveBeenCalled();
  // This is exactly the power shown for stage 2, the lowest of the three offered stages, and it is
  // enough to be asked.
  attributesOf(player)[POWER] = row('FB_TEAM_WORD', 2)!.power_show;
  server.now += HOUR;
  passSecond(server);
  // One of the player's assists is now taken up, which leaves 2.
  const left = expect.objectContaining({ surplusAssistCount: 2 });
  expect(push, 'the player is asked to help').toHaveBeenCalledWith('ProtoOrganize_OrganizeGetMainInfoReq', left);
});
