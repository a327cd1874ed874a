/*
 * Runs the server and the game's client in one process and checks that a player who stays online
 * has the same data as after a fresh login. Each case takes a snapshot with `clientData`, lets
 * something happen on the server, moves both clocks with `pass`, takes a second snapshot and
 * compares it with the state after `logIn`. `settle` keeps the two sides in step over the real
 * socket. The cases share one server, one client and two legions, and nothing is reset between
 * them, so they depend on their order: a city is won before it is lost, and a season begins before
 * it ends.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import '../../src/app/features';
import { ActivityHeroCoupleData } from '../../src/activity/ActivityHeroCoupleData';
import { ActivityLogic } from '../../src/activity/ActivityLogic';
import { fillLoginManagers } from '../../src/app/loginManagers';
import { loginWaves } from '../../src/app/loginWaves';
import { fillManagers } from '../../src/app/managers';
import { DAY, GAME_DAY_START, HOUR, WEEK } from '../../src/core/day';
import { ManageBasis } from '../../src/core/ManageBasis';
import { DynastyLogic } from '../../src/court/DynastyLogic';
import { PalaceData } from '../../src/court/PalaceData';
import type { World } from '../../src/engine/testing/headless';
import { openSocket } from '../../src/engine/testing/openSocket';
import { WorldBossData } from '../../src/events/WorldBossData';
import { heroesById } from '../../src/hero/heroes/ownHeroes';
import { LegionData } from '../../src/legion/LegionData';
import { GameSocket } from '../../src/net/GameSocket';
import { LoginLogic } from '../../src/net/LoginLogic';
import { PlayerLoginData } from '../../src/net/PlayerLoginData';
import { CharData } from '../../src/player/CharData';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { InstanceDWLogic } from '../../src/pve/jointAssault/InstanceDWLogic';
import { CrossServerLogic } from '../../src/pvp/season/CrossServerLogic';
import { FourServerWarLogic } from '../../src/pvp/season/FourServerWarLogic';
import { FourWarWgbyLogic } from '../../src/pvp/season/FourWarWgbyLogic';
import { LAST_POINTS } from '../../src/pvp/season/seasonRules';
import { InnLogic } from '../../src/recruit/InnLogic';
import { startPanels } from '../../src/ui/framework/testing/panels';
import { CityData } from '../../src/worldmap/CityData';
import { ItemId, PlanId } from '../../src/core/testing/ids';
import { cityById } from '../cities/cities';
import { handOver } from '../cities/cityWars';
import { SEAT_BATTLE } from '../cities/seats';
import { courtOf } from '../court/court';
import { changeFight } from '../contests/bossFight';
import { changeWar, type Round } from '../field/warState';
import { sendLegionInfo, sendOwnInfo } from '../legion/legion';
import { type Legion } from '../legion/legions';
import { foundLegion, leaveLegion } from '../legion/membership';
import { startServer } from '../main';
import { attributesOf, LEVEL } from '../player/attributes';
import { give, pay } from '../player/rewards';
import { takeAttempts } from '../modes/attempts';
import { councilSweeps } from '../modes/council';
import '../modes/monsterHunt';
import { hunterOf } from '../modes/monsterHunter';
import { startedByHand } from './byHand';
import { Context } from './Context';
import { dailyCountsOf } from './daily';
import type { GameServer } from './GameServer';
import type { Player } from './Player';
import { changePlayer } from './reach';
import { startSeason } from './season';
import { passSecond } from './seconds';
import { weekStart } from './weekly';
import { admitMember } from '../legion/legionAdmission';
import { logInAs } from '../testing/logInAs';
import { replyTo } from '../testing/answerOf';

/** Fields of the server's connections that `settle` uses. */
interface AnsweringConnection {
  socket: WebSocket;
  /**
   * Read only after a first round trip, so that it covers the requests that were still on their
   * way.
   */
  answering: Promise<void>;
}

let server: GameServer;
let world: World;
let player: Player;
/**
 * The legion of `player` until the last case moves him to `other`.
 */
let own: Legion;
let other: Legion;

/** Client data that the server must push again when it changes, not only at a login. */
const clientData = () => ({
  season: [CrossServerLogic.inst.isCrossService(), CrossServerLogic.inst.mapServerInfo],
  freeBoxes: CharData.freeBoxLog,
  heroes: Object.values(heroesById).map(({ power }) => power),
  power: CharData.totalwushengPower,
  powersOfCourt: [PalaceData.inst.checkMinisterPowerIsOpen(), PalaceData.inst.MinisterPowerInfo],
  treasure: [...PalaceData.inst.TreasureInfoMap.values()],
  skills: LegionData.inst.m_aryLegionSkill,
  harvest: LegionData.inst.m_mapLegionHarvest,
  contribution: LegionData.inst.myOwnGongxian,
  race: LegionData.inst.m_sLegionTaskRace,
  feasts: InnLogic.innData.innFeteTimes,
  calls: CityData.inst.getJihuoCityValue(),
  revivals: CityData.inst.PlayerPosInfo.recoverTimes,
  couples: ActivityHeroCoupleData.inst.CoepleMission,
  council: InstanceDWLogic.tap,
  boss: WorldBossData.inst.worldBossInfo?.winPlayerany?.playerUid,
  wars: [DynastyLogic.inst.m_data, FourServerWarLogic.inst.m_data],
  report: CrossServerLogic.inst.isCrossService() && FourWarWgbyLogic.analytics.all?.s1_ldrank?.[LAST_POINTS],
});

/** Waits until all requests have arrived and are answered, however busy the machine is. */
async function settle(): Promise<void> {
  // The connection is opened in real time, which the simulated clocks do not control. That is why
  // this waits for up to a minute of real time.
  await vi.waitFor(() => expect(GameSocket.inst.isConnected()).toBe(true), { timeout: 60_000 });
  for (const connection of server.everyone as Iterable<never> as Iterable<AnsweringConnection>) {
    const { socket } = connection;
    // A WebSocket keeps the order of its messages. When the pong is here, everything that the
    // client had sent before it has arrived too. A closed connection also counts as done, since
    // its pong would never come.
    const thereAndBack = () =>
      new Promise<void>((resolve) => {
        const done = () => {
          // Both listeners are removed, whichever event came first. Otherwise they would pile up
          // on the socket, as `settle` runs twice for each simulated second.
          socket.off('pong', done).off('close', done);
          resolve();
        };
        socket.on('pong', done).on('close', done).ping();
      });
    await thereAndBack();
    await connection.answering;
    // The second round trip is for the opposite direction: the ping follows the answers, so its
    // pong shows that they have reached the client.
    await thereAndBack();
  }
}

/** Moves the time of the server and of the client. */
async function pass(seconds: number): Promise<void> {
  for (let i = 0; i < seconds; i++) {
    // The server's clock moves before its work for the second runs, so that this work sees the new
    // time.
    server.clockOffset++;
    passSecond(server);
    // The client's second passes in two halves of 500 ms. It can react in the second half to what
    // the server answered to requests of the first.
    for (let part = 0; part < 2; part++) {
      await settle();
      world.advance(500, 50);
    }
  }
}

/**
 * Disconnects first, so that the client has to fetch its state anew. This also moves both clocks
 * by eight seconds, so a case must leave data that stays the same for that long.
 */
async function logIn(): Promise<void> {
  GameSocket.inst.disConnect();
  LoginLogic.disConnect();
  LoginLogic.sendLoginMsg();
  await pass(8);
}

beforeAll(async () => {
  server = await startServer();
  world = startPanels();
  world.platform.openSocket = openSocket;
  // Kept here and put back after `fillManagers`, so that the scene manager of the test setup stays
  // in use.
  const { SceneManage } = ManageBasis;
  fillLoginManagers();
  fillManagers();
  Object.assign(ManageBasis, { SceneManage, ActivityLogic: ActivityLogic.inst });
  LoginLogic.waves = loginWaves;
  LoginLogic.PlayerLoginInfo = new PlayerLoginData('anna', 'secret');
  LoginLogic.serverList = [{ id: 1, name: 'Riverlands', status: 1, ip: '127.0.0.1', port: server.port }];
  LoginLogic.selectServer = LoginLogic.serverList[0];

  // Both players are created directly on the server. The client then logs in as `anna`, so she is
  // the one whose data is compared, while `bert` provides the rival legion.
  const [anna, bert] = ['anna', 'bert'].map((passport) => {
    const player = logInAs(server, passport);
    attributesOf(player)[LEVEL] = 60;
    return player;
  });
  player = anna;
  own = foundLegion(server, anna, { name: 'Wolves', tag: 'WLV', flag: '' });
  other = foundLegion(server, bert, { name: 'Bears', tag: 'BRS', flag: '' });
  // Moves the clock to one hour before the end of the week. If 100,000 seconds of the week have
  // passed, the offset grows by 604,800 - 3,600 - 100,000 = 501,200. The preparations below thus
  // belong to the old week, and the first case can begin a new one.
  server.clockOffset += weekStart(server.now) + WEEK - HOUR - server.now;
  startedByHand(server)[PlanId.INN] = Math.floor(server.now);
  Object.assign(
    player.slice('freeBoxes', () => ({})),
    { day: Math.floor(server.now / DAY) - 1, states: { freebox_68: 1 } },
  );
  // Something must be used up before the new week, because a reset of untouched counts would not
  // be visible in the snapshots.
  Object.assign(dailyCountsOf(player, server.now), { assaultTip: 1, innFeasts: 2 });
  takeAttempts(new Context(server, player), SEAT_BATTLE, 10);
  // Comes last, so that the client receives all of the state prepared above, which was written
  // without any push.
  await logIn();
});

afterAll(() => {
  // The client leaves first, so that it does not lose its connection when the server closes.
  GameSocket.inst.disConnect();
  return server.close();
});

const winThrone = ({ uid }: Legion) => void changeWar(server).rounds.push({ ranks: [uid] } as Round);

// `changed` lists the data that must differ after the event, though all data is compared with the
// login. Jumps in time stop three seconds before a boundary, so that the player is online when it
// passes. For a season that starts at day 20,000.5, the war case jumps to three seconds before the
// game day begins on day 20,006.
it.each<[event: string, changed: (keyof ReturnType<typeof clientData>)[], seconds: number, happen: () => void]>([
  [
    'a new week',
    ['freeBoxes', 'race', 'treasure', 'feasts', 'revivals', 'council'],
    30,
    () => (server.clockOffset += weekStart(server.now) + WEEK - 3 - server.now),
  ],
  ['a new level of the legion', ['skills'], 2, () => (own.level++, sendLegionInfo(server, own))],
  [
    'merit that the player has earned and spent',
    ['contribution'],
    2,
    () =>
      changePlayer(
        server,
        player,
        (context) => (give(context, `3:${ItemId.WAR_MERIT}:80`), pay(context, `3:${ItemId.WAR_MERIT}:50`)),
      ),
  ],
  ['a city won', ['heroes', 'power', 'harvest'], 2, () => handOver(server, cityById(server, 5)!, own.uid)],
  ['a city lost', ['heroes', 'power', 'harvest'], 2, () => handOver(server, cityById(server, 5)!, other.uid)],
  [
    'a new level of the hunting badge',
    ['heroes'],
    2,
    () => {
      Object.assign(hunterOf(player), { level: 102, exp: 1e6 });
      // Runs in `changePlayer` because the player has sent no request: what the sweep pushes goes
      // to his open connection.
      changePlayer(server, player, (context) => councilSweeps.get(FBInteriorID.GWLR)!.sweep(context, [], 0));
    },
  ],
  ['another king', ['heroes', 'powersOfCourt'], 3, () => winThrone(other)],
  [
    'powers that the king activates',
    ['heroes', 'powersOfCourt'],
    2,
    () => {
      // Looked up when the case runs, since the case before it has changed who won the throne.
      const king = server.playerByUid(courtOf(server).posts[1].uid)!;
      replyTo('ProtoMinister_MinisterPowerActivateReq', {}, new Context(server, king));
    },
  ],
  [
    'the beginning of an event',
    ['couples'],
    15,
    () => (startedByHand(server)[PlanId.HERO_COUPLES] = Math.floor(server.now)),
  ],
  ['the end of an event', ['couples'], 15, () => (startedByHand(server)[PlanId.HERO_COUPLES] = 0)],
  ['the defeat of a boss', ['boss'], 2, () => (changeFight(server).killer = player.uid)],
  ['the next boss', ['boss'], 2, () => Object.assign(changeFight(server), { start: 1, killer: 0 })],
  ['the beginning of a season', ['season'], 40, () => startSeason(server)],
  [
    'the day of the war of four servers',
    ['wars', 'report'],
    10,
    () => (server.clockOffset += Math.floor(server.season!.start / DAY + 6) * DAY + GAME_DAY_START - 3 - server.now),
  ],
  ['the end of a season', ['season'], 40, () => (server.clockOffset += server.season!.end - 3 - server.now)],
  [
    'another legion',
    ['calls'],
    2,
    () => {
      // The call belongs to the other legion and is set while the player is still in his own, so
      // that his change of legion is what alters his calls.
      cityById(server, 6)!.called = [other.uid];
      leaveLegion(server, own, player);
      changePlayer(server, player, sendOwnInfo);
      admitMember(server, other, player);
    },
  ],
])('pushes the same state as a login to players who are online at %s', async (_event, changed, seconds, happen) => {
  // The snapshot needs a copy: `clientData` returns objects of the client itself, which later
  // pushes may change in place.
  const before = structuredClone(clientData());
  happen();
  await pass(seconds);
  const dataOnline = structuredClone(clientData());
  await logIn();
  expect(dataOnline).toEqual(structuredClone(clientData()));
  // Without this check, a case whose event has no effect would pass, as unchanged data equals that
  // of a login too. The key is the message, so a failure names the data that was not pushed.
  for (const key of changed) expect(dataOnline[key], key).not.toEqual(before[key]);
});
