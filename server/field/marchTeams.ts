import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { Setting } from '../../src/core/settings';
import { TEAM_PLACES } from '../../src/core/teamPlaces';
import {
  HERO_SPEED_SETTING,
  marchSpeed,
  PER_10000,
  SPEED_FACTOR_SETTING,
  Errand,
  MarchStatus,
} from '../../src/fieldmap/rules';
import { cityTotals } from '../home/cityEffects';
import { type Group, membersOf } from '../troops/groups';
import { type Hero, heroesOf, qualityOf } from '../heroes/heroes';
import { membershipOf } from '../legion/legions';
import { figuresOf } from '../heroes/phantoms';
import type { Player } from '../core/Player';
import { framesOf } from '../player/frames';
import { profileOf } from '../player/profile';
import { numberSetting } from '../core/tables';
import { TREASURE } from './land';
import { type March, Next, FULL_HEALTH, type Leader } from './March';
import { OWN_REALM } from './realms';
import { stationedAttributes } from '../heroes/stationedAttributes';
import { powerOf } from '../heroes/heroPower';

// From a troop group to a march: the team, its speed, and what it can gather and carry

/** Written instead of a hero uid where a place in the team is empty. */
const EMPTY_PLACE = -1;

/** Hero uids by their places in the team, separated by commas, as marches and troop groups have them. */
export const placesOfHeroes = (uids: readonly (string | number)[]): string =>
  Array.from({ length: TEAM_PLACES }, (_, place) => uids[place] ?? EMPTY_PLACE).join(',');

/** Key of the march of a team: the hero uids in the order of their positions, then `MarchKind.TEAM`. */
export const keyOf = ({ heroes: team }: Pick<Group, 'heroes'>): string => `${team},0`;

export const teamsAllowed = (player: Player): number => cityTotals(player).unit;

const speedFactor = () => numberSetting(SPEED_FACTOR_SETTING) / PER_10000;

const heroesOfGroup = (player: Player, { heroes: uids }: Pick<Group, 'heroes'>): Hero[] => {
  const heroes = heroesOf(player);
  return membersOf(uids).flatMap((uid) => heroes[uid] ?? []);
};

const sumOf = (team: readonly Hero[], attribute: string): number =>
  team.reduce((total, hero) => total + (stationedAttributes(hero)[attribute] ?? 0), 0);

/** Pixels per second. Hunting has a speed attribute of its own, and in the king war all teams are faster. */
export function speedOf(
  player: Player,
  group: Pick<Group, 'heroes'>,
  { isHunt, map = TREASURE }: { isHunt: boolean; map?: number },
): number {
  const speed = sumOf(heroesOfGroup(player, group), isHunt ? 'h_QinHuang' : 'p');
  const warBonus = map === TREASURE ? 0 : numberSetting(Setting.KING_WAR_SPEED) / PER_10000;
  return marchSpeed(speed, speedFactor() * (1 + warBonus));
}

/** Sum of the heroes' gathering attributes with which a team gathers one unit per second. */
const GATHERING_PER_UNIT = 20;

/** Units that a team gathers per second. */
export const gatheringRateOf = (player: Player, group: Pick<Group, 'heroes'>): number =>
  sumOf(heroesOfGroup(player, group), 'pspd_QinHuang') / GATHERING_PER_UNIT;

/** Pixels per second of every team that goes to a legendary hero. */
export const speedToLegend = (): number => numberSetting(HERO_SPEED_SETTING) * speedFactor();

/** Value of `figures` with which the map draws a team without special skins. */
export const USUAL_LOOK: Group['figures'] = [0, 0];

/** A march that stands ready at its home cell. `saveMarch` puts it on the map. */
export function newMarch(
  player: Player,
  group: Pick<Group, 'uid' | 'heroes' | 'figures'>,
  homeCell: Point,
  now: number,
  map = TREASURE,
): March {
  const heroes = heroesOfGroup(player, group);
  return {
    key: keyOf(group),
    map,
    leader: leaderOf(player, now),
    group: group.uid,
    team: heroes.map((hero) => ({
      uid: hero.uid,
      id: hero.id,
      level: hero.level,
      star: hero.star,
      rank: hero.rank,
      quality: qualityOf(hero),
      troop: hero.troop,
      health: FULL_HEALTH,
    })),
    figures: figuresOf(player, group.figures),
    power: powerOf(player, heroes),
    status: MarchStatus.STATIONED,
    errand: Errand.GO,
    way: [],
    speed: speedOf(player, group, { isHunt: false, map }),
    gone: 0,
    since: now,
    until: 0,
    setOut: now,
    at: cellCentre(homeCell.x, homeCell.y),
    target: homeCell,
    follows: '',
    homeCell,
    rate: gatheringRateOf(player, group),
    load: sumOf(heroes, 'pcount_QinHuang'),
    goods: '',
    coverUntil: 0,
    kills: 0,
    fight: null,
    next: Next.CONTINUE,
    grail: false,
  };
}

/** How other players see the owner of a march. */
function leaderOf(player: Player, now: number): Leader {
  const { name, icon } = profileOf(player);
  return {
    uid: player.uid,
    name,
    head: icon,
    frame: framesOf(player, now).worn,
    server: OWN_REALM,
    legion: membershipOf(player).legion,
    // Teams get their side when they enter a king war.
    side: 0,
  };
}
