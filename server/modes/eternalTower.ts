import { HOUR } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { occupantKey, RESERVE, TEAMS } from '../../src/pve/tower/towerRules';
import { weekStart } from '../core/weekly';
import { useAttempts } from './attempts';
import { attributesOf, EXPERIENCE, LEVEL, POWER, SILVER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { isOpen } from '../player/functions';
import { on, onPlayerOffline } from '../core/handlers';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer, type Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, ITEM } from '../player/rewards';
import { saveTeam } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import {
  lowestLayer,
  placesOfTower,
  eternalTowerOf,
  newTeam,
  occupantOf,
  guardOf,
  guardTeam,
  heightOf,
  rules,
} from './towerTeams';
import { conquerPlace } from './towerMoves';
import { watchersOf, teamRecord, sendTeams } from './towerRecords';
import { enemyTeam } from '../battle/battleSetup';
import { TOWER_BATTLE, attack, canAttack } from './towerBattles';
import { COMPUTER_TEAM, HOME_TOWER, closesAt, needOpenHours, seasonTimes, towerInfo } from './towerSeasons';
import './towerRanking';

// The eternal tower: layers of places that players' teams fight for, in seasons of one week (`towerSeasons`). From
// outside, a team attacks a place in the lowest layer, and from there one in the layer above (`towerBattles`). The
// tower's own guards hold the free places. `towerTeams` has the places and the teams, and `towerRanking` the ranking.
//
// Twice a day, each computer player attacks a place as well.

const SHARD_ITEM = 20818;

// State for the client

const needOpen = (player: Player) => need(isOpen(player, HOME_TOWER), Text.NOT_OPEN);

on('ProtoCampaign_CampaignTowerForeverActivityTimeReq', (_request, context) => seasonTimes(context));

on('ProtoCampaign_CampaignTowerForeverInfoReq', (_request, context) => {
  const { server, player } = context;
  needOpen(player);
  watchersOf(server).add(player.uid);
  return towerInfo(context);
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

/** Saves the heroes of a team. A hero can be in only one team. */
on('ProtoCampaign_CampaignSaveTowerForeverHeroReq', ({ index, heroStr }, context) => {
  const { player } = context;
  needOpen(player);
  need(index >= 1 && index <= TEAMS && attributesOf(player)[LEVEL] >= rules()[index - 1].level, Text.NOT_OPEN);
  const { teams } = eternalTowerOf(player);
  const heroes = saveTeam(context, TOWER_BATTLE, heroStr);
  const uidsInOtherTeams = Object.entries(teams).flatMap(([other, team]) =>
    Number(other) === index ? [] : team.heroes.split(','),
  );
  need(!heroes.split(',').some((uid) => Number(uid) > 0 && uidsInOtherTeams.includes(uid)), Text.NO_TEAM);
  teams[index] = { ...(teams[index] ?? newTeam(heroes)), heroes };
  if (teams[index].layer !== RESERVE) sendTeams(context.server, [{ uid: player.uid, index }]);
});

/** Shows the player the guards at a place. */
on('ProtoCampaign_CampaignTowerForeverInstanceReq', ({ instanceid }) => {
  const place = placesOfTower().find((one) => guardOf(one).instanceId === instanceid);
  need(place);
  const team = guardTeam(place);
  return {
    towerForeverObj: {
      name: guardOf(place).name,
      power: team.power,
      level: team.level,
      heroInfo: enemyTeam(team).map(({ heroInfo, armyInfo: soldiers }) => ({
        id: heroInfo.defId,
        level: team.level,
        star: heroInfo.star,
        soldierId: soldiers?.defId ?? 0,
      })),
    },
  };
});

// Battles

const rewardsOfLayer = (layer: number) =>
  `${ITEM}:${SHARD_ITEM}:${8 + 2 * heightOf(layer)},${ITEM}:${SILVER}:${2000 + 400 * heightOf(layer)}`;

onBattle(TOWER_BATTLE, {
  /**
   * The player's team `index` attacks a place. The server decides the battle at once; the client only shows it.
   * `params` is "layer,position,holder": the place, and the team that the player has seen there, as written by
   * `occupantKey`.
   */
  open(context, index, params) {
    const { server, player } = context;
    needOpen(player);
    needOpenHours(context);
    const team = eternalTowerOf(player).teams[index];
    const [layer, position, ...seenHolder] = params.split(',');
    const place = { layer: Number(layer), position: Number(position) };
    need(team && canAttack(team, place), Text.NO_TARGET);
    const holder = occupantOf(server, place);
    need(holder?.uid !== player.uid, Text.OWN_TEAM_STANDS_THERE);
    const isAsSeen = () => seenHolder.join() === occupantKey(holder && teamRecord(server, holder));
    need(!seenHolder.join() || isAsSeen(), Text.HAS_CHANGED);
    useAttempts(context, TOWER_BATTLE);

    const layerBefore = team.layer;
    const { setup, isWon } = attack(server, { uid: player.uid, index }, place);
    const dropStr = isWon ? rewardsOfLayer(place.layer) : '';
    give(context, dropStr);
    if (isWon) countChallenge(context, HOME_TOWER);

    // Sends the result after the reply, as if the client had reported the end of the battle.
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: TOWER_BATTLE,
      instId: index,
      star: Number(isWon),
      dropStr,
      // Clients ignore the first number.
      params: `0:${layerBefore}:${team.layer}`,
      level,
      exp,
    });
    return setup;
  },
});

on('ProtoCampaign_CampaignTowerForeverWarReportReq', (_request, { player }) => ({
  towerForeverWarReport: eternalTowerOf(player).reports,
}));

// Shop and computer players

/** Goods with a layer (`fblv`) are only for players who have reached it this season. */
restrictShop(GameDataConfig.SHOP_TYPE_TOWER, ({ player, now }, { fblv: layer }) => {
  const { season: bestSeason, best } = eternalTowerOf(player);
  return !layer || (bestSeason === weekStart(now) && best > 0 && best <= layer);
});

/** Computer players attack a place above their own, or in the lowest layer if they were driven out. */
addHabit(12 * HOUR, (computerPlayer, { server, now, random }) => {
  const team = eternalTowerOf(computerPlayer).teams[COMPUTER_TEAM];
  if (!team || now >= closesAt(now)) return;
  const attacker = { uid: computerPlayer.uid, index: COMPUTER_TEAM };
  const layer = team.layer === RESERVE ? lowestLayer() : team.layer - 1;
  const targets = placesOfTower().filter((place) => place.layer === layer && canAttack(team, place));
  const target = targets[Math.floor(random() * targets.length)];
  if (!target) return;
  const holder = occupantOf(server, target);
  if (holder && !isComputerPlayer(holder.uid)) {
    attack(server, attacker, target);
    return;
  }
  // No player takes part, so power and luck decide without a battle.
  const ownPower = attributesOf(computerPlayer)[POWER];
  const enemyPower = holder ? attributesOf(existingPlayer(server, holder.uid))[POWER] : guardTeam(target).power;
  const isWon = random() * (ownPower + enemyPower) > enemyPower;
  if (isWon) conquerPlace(server, attacker, target);
});
