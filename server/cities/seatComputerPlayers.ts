import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { clamp } from '../../src/engine/clamp';
import { WATCHMAN, postsOf, postType, teamsFor } from '../../src/worldmap/seatRules';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { addHabit } from '../lords/lords';
import { countComputerPlayers, computerPlayerAt } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { keyOf, officeOf, placeOf, postAt, seatAt, seatsOf, holderOf } from './seats';
import { takeSeat } from './seatHolders';
import { fightForPost, isResting } from './seatBattles';
import { type Steps } from '../core/seconds';
import { existingRow, memoize, type Row, table } from '../core/tables';
import { heroesByPower } from '../heroes/heroPower';

const { MAP_OFFICER } = FunctionManageIdx;

// Computer players hold posts too. The posts of watchmen are left to new players.

/** Number of computer players that are compared for each post when a world starts. */
const CANDIDATES_PER_POST = 15;
/** Share of the posts that computer players hold when a world starts. */
const SHARE_HELD_AT_START = 0.7;
/** When a world starts, its officers have served up to this share of their terms. */
const LONGEST_SHARE_SERVED = 0.6;
/** Number of challenges that all computer players together make in a day. */
const CHALLENGES_PER_DAY = 250;
/** Number of posts that a computer player compares before a challenge. */
const POSTS_COMPARED = 8;

/** Keys of all posts in all cities. */
const everySeat = (): string[] =>
  [...table('CITY').values()].flatMap((city) => postsOf(city).map((_, index) => keyOf(city.id, index)));

const isForComputerPlayers = (key: string) => postType(postAt(key)!.id) !== WATCHMAN;
/** Posts that computer players of this level may hold. */
const seatsForLevel = memoize((level: number) =>
  everySeat().filter((key) => isForComputerPlayers(key) && existingRow('CITY', placeOf(key)[0]).openlv <= level),
);
/** Power of all teams of city guards that defend the post together. */
const guardPower = (postKey: string) =>
  postAt(postKey)!
    .npc.split(',')
    .reduce((sum, power) => sum + Number(power), 0);

/** Divides the best heroes among `count` teams, the strongest heroes first. */
function divideIntoTeams(best: ReturnType<typeof heroesByPower>, count: number): string[] {
  const heroesPerTeam = clamp(Math.floor(best.length / count), 1, MAX_TEAM_HEROES);
  return Array.from({ length: count }, (_, team) => {
    const members = best.slice(team * heroesPerTeam, (team + 1) * heroesPerTeam);
    return members.map(({ hero }) => hero.uid).join();
  });
}

/** When a world starts, gives most posts to computer players whose power fits the post. */
export function* takeFirstPosts(server: GameServer): Steps {
  seatsOf(server).isSettled = true;
  const random = seeded(Math.floor(server.openedAt));
  for (const postKey of everySeat()) {
    yield;
    if (!isForComputerPlayers(postKey) || random() > SHARE_HELD_AT_START) continue;
    const post = postAt(postKey)!;
    const holder = candidateFor(server, post, random);
    // The terms have begun at different times, so that they do not all end at once.
    const since = server.now - random() * LONGEST_SHARE_SERVED * post.time;
    if (holder) takeSeat(server, postKey, holder, divideIntoTeams(heroesByPower(holder), teamsFor(post)), since);
  }
}

/** Draws some computer players, and returns the one whose power is closest to that of the post's guards. */
function candidateFor(server: GameServer, post: Row<'CITYOFFICER'>, random: () => number): Player | undefined {
  const [powerOfFirstGuards] = post.npc.split(',').map(Number);
  const powerGap = (player: Player) => Math.abs(Math.log(attributesOf(player)[POWER] / powerOfFirstGuards));
  const drawn = Array.from({ length: CANDIDATES_PER_POST }, () =>
    computerPlayerAt(server, Math.floor(random() * server.computerPlayers)),
  );
  const candidates = drawn.filter((player) => !officeOf(player).seat && isOpen(player, MAP_OFFICER));
  return candidates.sort((a, b) => powerGap(a) - powerGap(b))[0];
}

/** Lets a computer player without a post challenge for one, but not every day. */
addHabit(DAY, (challenger, { server, now, random }) => {
  const isHisTurn = random() * countComputerPlayers(server) <= CHALLENGES_PER_DAY;
  if (!isHisTurn || !isOpen(challenger, MAP_OFFICER) || isResting(now) || officeOf(challenger).seat) return;
  const posts = seatsForLevel(attributesOf(challenger)[LEVEL]);
  const candidates = Array.from({ length: POSTS_COMPARED }, () => posts[Math.floor(random() * posts.length)]);

  // Sorted only when needed, since this takes time.
  let sortedHeroes: ReturnType<typeof heroesByPower> | undefined;
  const bestHeroes = () => (sortedHeroes ??= heroesByPower(challenger));

  // Prefer the best post that the computer player can win.
  for (const postKey of candidates.sort((a, b) => guardPower(b) - guardPower(a))) {
    const teamCount = teamsFor(postAt(postKey)!);
    const holder = holderOf(server, seatAt(server, postKey));
    const luck = 0.7 + 0.6 * random();
    const powerOfBestHeroes = () =>
      bestHeroes()
        .slice(0, teamCount * MAX_TEAM_HEROES)
        .reduce((sum, { power }) => sum + power, 0);
    const isTooStrong = holder
      ? attributesOf(challenger)[POWER] * luck < attributesOf(holder)[POWER]
      : powerOfBestHeroes() * luck < guardPower(postKey);
    if (isTooStrong) continue;
    const teams = divideIntoTeams(bestHeroes(), teamCount);
    // A battle is simulated only if the holder is a player.
    if (holder && !isComputerPlayer(holder.uid)) fightForPost({ server, attacker: challenger, postKey, now }, teams);
    else takeSeat(server, postKey, challenger, teams, now);
    return;
  }
});
