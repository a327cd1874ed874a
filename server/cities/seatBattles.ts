import { BattleConfig } from '../../src/battle/sim/BattleConfig';
import type { BattleSetup } from '../../src/battle/sim/types';
import { HOUR, midnight } from '../../src/core/day';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { isPostWon, isRestHour, OfficeAction } from '../../src/worldmap/seatRules';
import { keepBattle } from '../battle/battleReports';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { guardKey, guardTeam, officeOf, placeOf, postAt, SEAT_BATTLE, seatAt, holderOf } from './seats';
import { defenceOf, takeSeat } from './seatHolders';
import { changedPostMessage, sendOfficer, FULL_HEALTH } from './seatRecords';
import { existingRow, row, setting } from '../core/tables';
import { healthLeft, woundHeroes } from '../battle/wounds';
import { duelOf, siegeOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';
import { type Challenge, reportHead, mailReport, playerTeamText, teamText } from './seatReports';

// Fights for posts (offices in cities). A player or a computer player challenges the holder of a post, or its guards.
// Each of his teams fights the defending team with the same number. If he wins more than half of these fights, he takes
// the post.
//
// The key of a post has the id of its city and its number there: "12:3".

/** Health, out of `FULL_HEALTH`, with which fallen defenders fight when all heroes of their team have fallen. */
const HEALTH_OF_FALLEN = 1000;
const SECONDS_TO_HEAL = 1800;

/** Whether posts are closed for the night: players can neither challenge for a post nor leave theirs. */
export const isResting = (now: number) =>
  isRestHour(Math.floor((now - midnight(now)) / HOUR), setting(Setting.OFFICES_REST));

/** Whether this is a real player, and not a computer player or (`null`) the guards of a post. */
const isRealPlayer = (player: Player | null): player is Player => !!player && !isComputerPlayer(player.uid);

/**
 * Lets each team fight the defending team with the same number. A challenger who wins more than half of the fights
 * takes the post. Both players get a report. Returns the message about the outcome, which the previous holder has
 * already received.
 */
export function fightForPost(challenge: Challenge, teams: string[]) {
  const { server, attacker, postKey, now } = challenge;
  const seat = seatAt(server, postKey);
  const previousHolder = holderOf(server, seat);

  // The defenders keep their wounds for a while.
  const areDefendersHealed = seat.healed <= now;
  if (areDefendersHealed) seat.wounds = {};
  const fights = teams.map((team, teamNumber) => fightTeam(challenge, team, teamNumber));
  seat.healed = now + SECONDS_TO_HEAL;

  // Fallen heroes of a player cannot fight again. Computer players always fight with all their heroes.
  if (!isComputerPlayer(attacker.uid)) {
    const office = officeOf(attacker);
    const newlyFallen = fights.flatMap(({ fallenHeroes }) => fallenHeroes);
    office.fallen = [...new Set([...office.fallen, ...newlyFallen])];
  }

  const isWon = isPostWon(fights);
  const reportText = [reportHead(challenge, previousHolder), ...fights.map(({ text }) => text)].join(';');
  for (const player of [attacker, previousHolder].filter(isRealPlayer)) officeOf(player).reports.push(reportText);
  if (isWon) {
    // Victories count for the challenger's next rank.
    const { won: victories } = officeOf(attacker);
    const post = postAt(postKey)!.id;
    victories[post] = (victories[post] ?? 0) + 1;
    takeSeat(server, postKey, attacker, teams, now);
  }

  const postAfterFight = changedPostMessage(server, postKey, { withTeams: true });
  const outcome = { ...postAfterFight, type: OfficeAction.OUTCOME, batResult: reportText };
  // The challenger gets the outcome after the reply to his request.
  if (isRealPlayer(previousHolder)) {
    changePlayer(server, previousHolder, (context) => {
      sendOfficer(context);
      context.push('ProtoCityPos_CityPosCommonReq', outcome);
    });
    mailReport(challenge, previousHolder, { isWon, reportId: fights.at(-1)?.reportId ?? 0 });
  }
  return { isWon, outcome };
}

/** Runs the fight of the challenger's team with this number, and saves the defenders' wounds. */
function fightTeam(challenge: Challenge, team: string, teamNumber: number) {
  const { server, attacker, postKey } = challenge;
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  const setup = prepareFight(challenge, team, teamNumber);
  // `data` has the health of both sides after the battle.
  const { star, data } = simulateBattle(setup);
  const fallenHeroes = setup.atkInfos
    .map(({ heroInfo }) => heroInfo.defId)
    .filter((hero) => !healthLeft(data.attArr, BattleConfig.UNIT_TYPE_HERO, hero));
  for (const defender of setup.defInfos) {
    const health = healthLeft(data.defArr, BattleConfig.UNIT_TYPE_HERO, defender.heroInfo.defId);
    seat.wounds[woundKey(holder, teamNumber, defender)] = health;
  }
  const isWon = star > 0;
  const reportId = keepBattle(server, setup);
  // Part of the report: "attacker's team,defending team,won,battle".
  const text = [playerTeamText(attacker, team), teamText(server, postKey, teamNumber), Number(isWon), reportId].join();
  return { isWon, reportId, text, fallenHeroes };
}

type Defender = BattleSetup['defInfos'][number];

/** Key of a defender in `Seat.wounds`. Without a `holder` the defender is a guard. */
const woundKey = (holder: Player | null, teamNumber: number, { pos, heroInfo }: Defender): string | number =>
  holder ? heroInfo.heroUid! : guardKey(teamNumber, pos);

/** Bonus for heroes who fight in a city of their own country: 10 percent more attack. */
const HOME_BONUS = 'atk_1000_0';

/**
 * Sets up the fight of one of the challenger's teams against the team of the holder or the guards with the same number,
 * with all wounds and bonuses.
 */
function prepareFight({ server, attacker, postKey, now }: Challenge, team: string, teamNumber: number): BattleSetup {
  const seat = seatAt(server, postKey);
  const holder = holderOf(server, seat);
  const setup = holder
    ? duelOf(attacker, team, holder, seat.teams[teamNumber], SEAT_BATTLE, teamNumber)
    : siegeOf(attacker, team, guardTeam(postKey, teamNumber), SEAT_BATTLE, teamNumber);

  // The defenders have the wounds of earlier challenges, and those who have fallen do not fight. If the whole team has
  // fallen, all of them fight with little health.
  const healthOf = (defender: Defender) => seat.wounds[woundKey(holder, teamNumber, defender)] ?? FULL_HEALTH;
  const standing = setup.defInfos.filter((defender) => healthOf(defender) > 0);
  for (const defender of setup.defInfos) woundHeroes(defender.heroInfo, healthOf(defender) || HEALTH_OF_FALLEN);
  if (standing.length) setup.defInfos = standing;

  const defenceBonus = defenceOf(server, postKey, now);
  for (const { heroInfo } of setup.defInfos) strengthen(heroInfo.props!, defenceBonus);
  // Heroes who fight in a city of their own country get a bonus.
  const [cityId] = placeOf(postKey);
  const { cid: countryOfCity } = existingRow('CITY', cityId);
  for (const { heroInfo } of [...setup.atkInfos, ...setup.defInfos]) {
    const isAtHome = row('HERO', heroInfo.defId)?.country === countryOfCity;
    if (isAtHome) strengthen(heroInfo.props!, HOME_BONUS);
  }
  return setup;
}

/** Raises attributes of a hero by a bonus text such as `HOME_BONUS`. */
function strengthen(props: Record<string, number>, bonus: string): void {
  for (const { key, share, flat } of readProps(bonus))
    props[key] = Math.round(props[key] * (1 + share / 10_000) + flat);
}
