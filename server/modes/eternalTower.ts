import { HOUR, WEEK } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { BattleSetup } from '../../src/battle/sim/types';
import type { NpcTeam } from '../../src/battle/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import {
  defenderOf,
  linesUp,
  occupantKey,
  placesOf,
  RESERVE,
  resonanceOf,
  teamRules,
  TEAMS,
} from '../../src/pve/tower/towerRules';
import { heroesInTeam, heroInfosOf } from '../battle/contestants';
import { portraitOf } from '../player/frames';
import { powerOf } from '../heroes/heroes';
import type { Report } from '../contests/climber';
import { weekStart } from '../core/weekly';
import { payBack, sellOnlyIf, useAttempts } from './attempts';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { siegeOf, duelOf, enemyTeam, simulateBattle, onBattle } from '../battle/battles';
import { keepBattle } from '../battle/battleReports';
import { isOpen } from '../player/functions';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { computerPlayersReady } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond, type Steps } from '../core/seconds';
import { POWER_RANKING, rankBy } from '../core/Standings';
import { strengthen } from '../battle/strengthen';
import { row, setting, table } from '../core/tables';
import { saveTeam, strongestTeam } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';

const TYPE = BattleType.COMBAT_TYPE_TOWER;
const { HOME_TOWER } = FunctionManageIdx;
/** Seconds from Sunday evening to Monday morning, while the tower is closed. It reopens empty. */
const CLOSED_SECONDS = 8 * HOUR;
const RANKING = 512;
const PRIZES = 39;
const MOST_RANKED = 20;
const MOST_REPORTS = 30;
/** Layer 1 is the highest, but rankings begin with the largest score. So the score is `BOTTOM` minus the layer. */
const BOTTOM = 1000;
/** The tower's own defenders: power and level in the lowest layer, and the power added in each layer above. */
const DEFENDERS = { power: 210_000, step: 34_000, level: 20 };
/**
 * Computer players take `share` percent of the tower's places when a season begins. The strongest go to the
 * `layersOfTheBest` highest layers, the others where the defender's power is close to theirs (factors `least` and
 * `most`).
 */
const COMPUTER_PLAYERS = { share: 50, layersOfTheBest: 2, least: 0.8, most: 1.2 };
const CANDIDATES = 200;
const SHARD_ITEM = 20818;

interface Team {
  heroes: string;
  layer: number;
  position: number;
  /** Layer from which this team was first driven out since its owner last left the tower, 0 for none. */
  before: number;
}

interface TowerReport extends Report {
  icon: number;
  layer: number;
  index: number;
  brief: string;
}

interface TowerState {
  teams: Record<string, Team>;
  /** First morning of the season to which `best` belongs. */
  season: number;
  best: number;
  reports: TowerReport[];
}

export const eternalTowerOf = (player: Player): TowerState =>
  player.slice('tower', () => ({ teams: {}, season: 0, best: 0, reports: [] }));

interface Occupant {
  uid: number;
  index: number;
}

const SLICE = 'tower';
const emptyTower = () => ({ season: 0, places: {} as Record<string, Occupant> });
const towerOf = (server: GameServer) => server.world.slice(SLICE, emptyTower);
const keyOf = (layer: number, position: number) => `${layer}_${position}`;

const closesAt = (now: number) => weekStart(now) + WEEK - CLOSED_SECONDS;
const layerRow = (layer: number) => row('TOWER_FOREVER', layer);
const lowest = () => table('TOWER_FOREVER').size;
const rules = () => teamRules(setting(Setting.TOWER_TEAMS));

// Teams and their places

const occupantOf = (server: GameServer, layer: number, position: number): Occupant | undefined =>
  towerOf(server).places[keyOf(layer, position)];

function teamRecord(server: GameServer, { uid, index }: Occupant): Init<Messages['ProtoCampaign.TowerForeverObj']> {
  const player = server.playerByUid(uid)!;
  return player.read(() => {
    const { heroes, layer, position } = eternalTowerOf(player).teams[index];
    const team = heroesInTeam(player, heroes);
    return {
      playerUid: uid,
      name: profileOf(player).name,
      power: isComputerPlayer(uid) ? attributesOf(player)[POWER] : powerOf(player, team),
      level: attributesOf(player)[LEVEL],
      headFrame: portraitOf(player, server.now),
      heroInfo: heroInfosOf(team),
      first: team[0]?.id ?? 0,
      layer,
      position,
      index,
      heroStr: heroes,
      brief: legionOf({ server, player })?.tag ?? '',
    };
  });
}

/** Uids of the players who have the tower open, by world. */
const watchers = new WeakMap<GameServer, Set<number>>();

function watchersOf(server: GameServer): Set<number> {
  let uids = watchers.get(server);
  if (!uids) watchers.set(server, (uids = new Set()));
  return uids;
}

function sendTeams(server: GameServer, changed: readonly Occupant[]): void {
  const uids = watchersOf(server);
  const connections = [...server.everyone].filter(({ player }) => player && uids.has(player.uid));
  if (connections.length)
    server.pushTo(connections, 'ProtoCampaign_CampaignBattleTowerForeverReq', {
      towerForeverObj: changed.map((one) => teamRecord(server, one)),
    });
}

/** Moves a team to a place or back to the reserve, and updates its owner's best layer. */
function placeTeam(server: GameServer, team: Occupant, layer: number, position: number): void {
  const { places } = towerOf(server);
  const player = server.playerByUid(team.uid)!;
  const tower = eternalTowerOf(player);
  const moved = tower.teams[team.index];
  const old = keyOf(moved.layer, moved.position);
  if (places[old]?.uid === team.uid && places[old].index === team.index) delete places[old];
  if (layer !== RESERVE) places[keyOf(layer, position)] = { ...team };
  moved.layer = layer;
  moved.position = position;
  const season = weekStart(server.now);
  if (tower.season !== season) {
    tower.season = season;
    tower.best = 0;
  }
  if (layer !== RESERVE && (!tower.best || layer < tower.best)) tower.best = layer;
}

/**
 * The winner takes the place. The team that held it gets the winner's old place, or goes to the reserve if the winner
 * came from there.
 */
function takePlace(server: GameServer, winner: Occupant, layer: number, position: number): void {
  const { layer: from, position: at } = eternalTowerOf(server.playerByUid(winner.uid)!).teams[winner.index];
  const loser = occupantOf(server, layer, position);
  if (loser) {
    const beaten = eternalTowerOf(server.playerByUid(loser.uid)!).teams[loser.index];
    if (!isComputerPlayer(loser.uid)) beaten.before ||= layer;
    placeTeam(server, loser, RESERVE, 0);
  }
  placeTeam(server, winner, layer, position);
  if (loser && from !== RESERVE) placeTeam(server, loser, from, at);
  sendTeams(server, loser ? [loser, winner] : [winner]);
}

// Beginning of a season

/** Empties the tower and fills part of it with computer players. */
function* beginSeason(server: GameServer, season: number): Steps {
  const tower = towerOf(server);
  for (const occupant of Object.values(tower.places)) placeTeam(server, occupant, RESERVE, 0);
  tower.season = season;
  const places = [...table('TOWER_FOREVER').values()].flatMap((layer) =>
    Array.from({ length: placesOf(layer) }, (_, i) => ({ layer: layer.id, position: i + 1 })),
  );
  const seated = new Set<number>();
  for (const [i, { layer, position }] of places.entries()) {
    yield;
    if ((i * 37 + season / WEEK) % 100 >= COMPUTER_PLAYERS.share) continue;
    const { power } = defender(layer, position);
    const candidates =
      layer <= COMPUTER_PLAYERS.layersOfTheBest
        ? server.standings.top(POWER_RANKING, places.length)
        : server.standings.within(
            POWER_RANKING,
            power * COMPUTER_PLAYERS.least,
            power * COMPUTER_PLAYERS.most,
            CANDIDATES,
          );
    const lord = candidates
      .filter(({ uid }) => isComputerPlayer(uid) && !seated.has(uid))
      .map(({ uid }) => server.playerByUid(uid)!)
      .find((one) => isOpen(one, HOME_TOWER));
    if (!lord) continue;
    seated.add(lord.uid);
    seatComputerPlayer(server, lord, layer, position);
  }
}

function seatComputerPlayer(server: GameServer, lord: Player, layer: number, position: number): void {
  eternalTowerOf(lord).teams[1] = { heroes: strongestTeam(lord), layer: RESERVE, position: 0, before: 0 };
  placeTeam(server, { uid: lord.uid, index: 1 }, layer, position);
}

everySecond(function* (server) {
  const season = weekStart(server.now);
  if (server.world.look(SLICE, emptyTower).season === season || !computerPlayersReady(server)) return;
  yield* beginSeason(server, season);
  for (const uid of watchersOf(server))
    changePlayer(server, server.playerByUid(uid)!, (context) =>
      context.push('ProtoCampaign_CampaignTowerForeverInfoReq', info(context)),
    );
});

// Bonuses and battle setup

/** Attribute bonuses of a layer. They depend on how many of its teams have the same `condition`. */
function layerBonuses(server: GameServer, layer: number) {
  const signs = Array.from({ length: placesOf(layerRow(layer)) }, (_, i) => {
    const occupant = occupantOf(server, layer, i + 1);
    return occupant ? rules()[occupant.index - 1].condition : defenderOf(layerRow(layer), i + 1)!.condition;
  });
  const buffs = [...table('TOWER_FOREVER_BUFF').values()];
  return resonanceOf(signs).flatMap(({ type, num }) =>
    readProps(buffs.find((buff) => buff.type === type)?.[`buff${num as 1}`]),
  );
}

function defender(layer: number, position: number): NpcTeam {
  const power = DEFENDERS.power + DEFENDERS.step * (lowest() - layer);
  return {
    stage: `tower${layer}-${position}`,
    level: DEFENDERS.level + lowest() - layer,
    power,
    chief: defenderOf(layerRow(layer), position)!.icon,
  };
}

function setUpBattle(server: GameServer, attacker: Occupant, layer: number, position: number): BattleSetup {
  const player = server.playerByUid(attacker.uid)!;
  const { heroes, layer: from } = eternalTowerOf(player).teams[attacker.index];
  const holder = occupantOf(server, layer, position);
  const rival = holder && server.playerByUid(holder.uid);
  const setup = rival
    ? duelOf(player, heroes, rival, eternalTowerOf(rival).teams[holder.index].heroes, TYPE, attacker.index)
    : siegeOf(player, heroes, defender(layer, position), TYPE, attacker.index);
  if (from !== RESERVE) strengthen(setup.atkInfos, layerBonuses(server, from));
  strengthen(setup.defInfos, layerBonuses(server, layer));
  return setup;
}

// State for the client

const needOpen = (player: Player) => need(isOpen(player, HOME_TOWER), Text.NOT_OPEN);
const needOpenHours = ({ now }: { now: number }) => need(now < closesAt(now), Text.TOWER_CLOSED);
sellOnlyIf(TYPE, needOpenHours);
onPeriodEnd(
  'towerCloses',
  ({ now }) => closesAt(now) + (now < closesAt(now) ? 0 : WEEK),
  (server) => payBack({ server }, TYPE),
);
const seasonTimes = ({ now }: { now: number }) => ({ openTime: weekStart(now) * 1000, endTime: closesAt(now) * 1000 });

on('ProtoCampaign_CampaignTowerForeverActivityTimeReq', (_request, context) => seasonTimes(context));

function info({ server, player, now }: Context) {
  const tower = eternalTowerOf(player);
  const ownTowerForeverObj = Object.entries(tower.teams).map(([index, { before }]) => ({
    ...teamRecord(server, { uid: player.uid, index: Number(index) }),
    beforeLayer: before,
  }));
  return {
    towerForeverObj: Object.values(towerOf(server).places).map((one) => teamRecord(server, one)),
    ownTowerForeverObj,
    ...seasonTimes({ now }),
    highPass: (tower.season === weekStart(now) && tower.best) || lowest() + 1,
  };
}

on('ProtoCampaign_CampaignTowerForeverInfoReq', (_request, context) => {
  const { server, player } = context;
  needOpen(player);
  watchersOf(server).add(player.uid);
  return info(context);
});

/**
 * Clears `before` only when the player leaves the tower: clients also request the tower in the background, when he does
 * not see where his teams were driven out.
 */
on('ProtoCampaign_CampaignLeaveTowerForeverReq', (_request, { server, player }) => {
  watchersOf(server).delete(player.uid);
  for (const team of Object.values(eternalTowerOf(player).teams)) team.before = 0;
});
onPlayerOffline(({ server, player }) => void watchersOf(server).delete(player.uid));

on('ProtoCampaign_CampaignSaveTowerForeverHeroReq', ({ index, heroStr }, context) => {
  const { player } = context;
  needOpen(player);
  need(index >= 1 && index <= TEAMS && attributesOf(player)[LEVEL] >= rules()[index - 1].level, Text.NOT_OPEN);
  const { teams } = eternalTowerOf(player);
  const heroes = saveTeam(context, TYPE, heroStr);
  const busy = Object.entries(teams).flatMap(([other, team]) =>
    Number(other) === index ? [] : team.heroes.split(','),
  );
  need(!heroes.split(',').some((uid) => Number(uid) > 0 && busy.includes(uid)), Text.NO_TEAM);
  teams[index] = { ...(teams[index] ?? { layer: RESERVE, position: 0, before: 0 }), heroes };
  if (teams[index].layer !== RESERVE) sendTeams(context.server, [{ uid: player.uid, index }]);
});

on('ProtoCampaign_CampaignTowerForeverInstanceReq', ({ instanceid }) => {
  for (const { id: layer } of table('TOWER_FOREVER').values())
    for (let position = 1; position <= placesOf(layerRow(layer)); position++) {
      const guard = defenderOf(layerRow(layer), position)!;
      if (guard.instanceId !== instanceid) continue;
      const { level, power } = defender(layer, position);
      const team = enemyTeam(defender(layer, position));
      return {
        towerForeverObj: {
          name: guard.name,
          power,
          level,
          heroInfo: team.map(({ heroInfo, armyInfo }) => ({
            id: heroInfo.defId,
            level,
            star: heroInfo.star,
            soldierId: armyInfo?.defId ?? 0,
          })),
        },
      };
    }
  return need(null);
});

// Battles

interface Fight {
  setup: BattleSetup;
  isWon: boolean;
}

/** Computes a battle at once, moves the teams and gives both players a report. */
function attack(server: GameServer, attacker: Occupant, layer: number, position: number): Fight {
  const setup = setUpBattle(server, attacker, layer, position);
  const isWon = simulateBattle(setup).star > 0;
  const holder = occupantOf(server, layer, position);
  const reportId = keepBattle(server, setup);
  for (const [reader, opponent, attacks] of [
    [attacker, holder, true],
    [holder, attacker, false],
  ] as const) {
    if (!reader || isComputerPlayer(reader.uid)) continue;
    const { reports } = eternalTowerOf(server.playerByUid(reader.uid)!);
    reports.push({
      ...(opponent ? rivalOf(server, opponent) : guardOf(layer, position)),
      challengeValid: String(attacks),
      winValid: String(isWon === attacks),
      // 1 for a layer gained, -1 for a layer lost. With 0 the client's report names no layer.
      rankChange: isWon ? (attacks ? 1 : -1) : 0,
      battTime: Math.floor(server.now * 1000),
      reportId,
      battleType: TYPE,
      layer,
      index: reader.index,
    });
    reports.splice(0, reports.length - MOST_REPORTS);
  }
  if (isWon) takePlace(server, attacker, layer, position);
  return { setup, isWon };
}

type Rival = Pick<TowerReport, 'reUid' | 'oppositeName' | 'lv' | 'icon' | 'brief'>;

function rivalOf(server: GameServer, other: Occupant): Rival {
  const { playerUid, name, level, first, brief } = teamRecord(server, other);
  return { reUid: Number(playerUid), oppositeName: name!, lv: level!, icon: first!, brief: brief! };
}

function guardOf(layer: number, position: number): Rival {
  const { name, icon } = defenderOf(layerRow(layer), position)!;
  return { reUid: 0, oppositeName: name, lv: defender(layer, position).level, icon, brief: '' };
}

/**
 * Whether a team may attack a place. Lines lead from each place to some places of the layer above, and a team can
 * attack only these. From the reserve it can attack any place in the lowest layer.
 */
function canAttack({ layer: from, position: at }: Team, layer: number, position: number): boolean {
  const places = placesOf(layerRow(layer));
  if (from === RESERVE) return layer === lowest() && position >= 1 && position <= places;
  return (
    layer === from - 1 &&
    linesUp(placesOf(layerRow(from)), places).some((line) => line.from === at && line.to === position)
  );
}

const rewardsOfLayer = (layer: number) =>
  `3:${SHARD_ITEM}:${8 + 2 * (lowest() - layer)},3:10002:${2000 + 400 * (lowest() - layer)}`;

onBattle(TYPE, {
  /**
   * `params` is "layer,position,team". The team, written by `occupantKey`, is the one that the player has seen there.
   * If another team holds the place now, the attack is refused.
   */
  open(context, index, params) {
    const { server, player } = context;
    needOpen(player);
    needOpenHours(context);
    const team = eternalTowerOf(player).teams[index];
    const [layer, position] = params.split(',').map(Number);
    const seen = params.split(',').slice(2).join();
    need(team && canAttack(team, layer, position), Text.NO_TARGET);
    const holder = occupantOf(server, layer, position);
    need(holder?.uid !== player.uid, Text.OWN_TEAM_STANDS_THERE);
    need(!seen || seen === occupantKey(holder && teamRecord(server, holder)), Text.HAS_CHANGED);
    useAttempts(context, TYPE);
    const before = team.layer;
    const { setup, isWon } = attack(server, { uid: player.uid, index }, layer, position);
    const dropStr = isWon ? rewardsOfLayer(layer) : '';
    give(context, dropStr);
    if (isWon) countChallenge(context, HOME_TOWER);
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: TYPE,
      instId: index,
      star: Number(isWon),
      dropStr,
      params: `0:${before}:${team.layer}`,
      level,
      exp,
    });
    return setup;
  },
});

on('ProtoCampaign_CampaignTowerForeverWarReportReq', (_request, { player }) => ({
  towerForeverWarReport: eternalTowerOf(player).reports,
}));

// Ranking, shop and computer players

const bestTeam = ({ teams }: TowerState): [index: string, team: Team] | undefined =>
  Object.entries(teams)
    .filter(([, { layer }]) => layer !== RESERVE)
    .sort(([, a], [, b]) => a.layer - b.layer)[0];

rankBy(RANKING, (player) => {
  const best = bestTeam(eternalTowerOf(player));
  if (!best) return null;
  const [index, { layer }] = best;
  return { score: [BOTTOM - layer, attributesOf(player)[POWER]], shown: Number(index), name: profileOf(player).name };
});
prizeFor({ ranking: RANKING, awards: PRIZES, name: translate('Eternal Tower'), days: 7 });

on('ProtoCampaign_CampaignTowerForeverRankReq', (_request, { server, player }) => {
  const places = server.standings.top(RANKING, MOST_RANKED).map((one, i) => ({ ...one, rank: i + 1 }));
  const ownRank = server.standings.of(RANKING, player.uid);
  if (ownRank && ownRank.rank > MOST_RANKED) places.push(ownRank);
  return {
    towerForeverObj: places.map(({ uid, shown, rank }) => ({
      ...teamRecord(server, { uid, index: Number(shown) }),
      ranking: rank,
    })),
  };
});

restrictShop(GameDataConfig.SHOP_TYPE_TOWER, ({ player, now }, { fblv }) => {
  const { season: bestSeason, best } = eternalTowerOf(player);
  return !fblv || (bestSeason === weekStart(now) && best > 0 && best <= fblv);
});

/** Computer players attack a place above their own, or in the lowest layer if they were driven out. */
addHabit(12 * HOUR, (lord, { server, now, random }) => {
  const team = eternalTowerOf(lord).teams[1];
  if (!team || now >= closesAt(now)) return;
  const attacker = { uid: lord.uid, index: 1 };
  const targets = [];
  const layer = team.layer === RESERVE ? lowest() : team.layer - 1;
  for (let position = 1; position <= placesOf(layerRow(layer)); position++)
    if (canAttack(team, layer, position)) targets.push(position);
  const position = targets[Math.floor(random() * targets.length)];
  if (!position) return;
  const holder = occupantOf(server, layer, position);
  if (holder && !isComputerPlayer(holder.uid)) attack(server, attacker, layer, position);
  else {
    const theirs = holder ? attributesOf(server.playerByUid(holder.uid)!)[POWER] : defender(layer, position).power;
    if (random() * (attributesOf(lord)[POWER] + theirs) > theirs) takePlace(server, attacker, layer, position);
  }
});
