import { cellCentre, type Point } from '../../src/fieldmap/grid';
import { Setting } from '../../src/core/settings';
import { HERO_SPEED_SETTING, marchSpeed, PER_10000, SPEED_FACTOR_SETTING } from '../../src/fieldmap/rules';
import { cityTotals } from '../home/city';
import { type Group, membersOf } from '../troops/groups';
import { stationedAttributes, type Hero, heroesOf, powerOf, qualityOf } from '../heroes/heroes';
import { membershipOf } from '../legion/legions';
import { figuresOf } from '../heroes/phantoms';
import type { Player } from '../core/Player';
import { framesOf } from '../player/frames';
import { profileOf } from '../player/profile';
import { numberSetting } from '../core/tables';
import { TREASURE } from './land';
import { Errand, type March, Next, Status } from './March';
import { OWN_REALM } from './realms';

/** Key of the march of a team: the hero uids in the order of their positions, then `MarchKind.TEAM`. */
export const keyOf = ({ heroes: team }: Pick<Group, 'heroes'>): string => `${team},0`;

/** Sum of the heroes' gathering attributes with which a team gathers one unit per second. */
const GATHERING_PER_UNIT = 20;

export const teamsAllowed = (player: Player): number => cityTotals(player).unit;

const speedFactor = () => numberSetting(SPEED_FACTOR_SETTING) / PER_10000;

const membersOfGroup = (player: Player, { heroes: team }: Pick<Group, 'heroes'>): Hero[] => {
  const heroes = heroesOf(player);
  return membersOf(team).flatMap((uid) => heroes[uid] ?? []);
};

const sumOf = (team: readonly Hero[], attribute: string): number =>
  team.reduce((total, hero) => total + (stationedAttributes(hero)[attribute] ?? 0), 0);

/** Pixels per second. Hunting has a speed attribute of its own, and in the king war all teams are faster. */
export const speedOf = (player: Player, group: Pick<Group, 'heroes'>, hunts: boolean, map = TREASURE): number =>
  marchSpeed(
    sumOf(membersOfGroup(player, group), hunts ? 'h_QinHuang' : 'p'),
    speedFactor() * (map ? 1 + numberSetting(Setting.KING_WAR_SPEED) / PER_10000 : 1),
  );

/** Units that a team gathers per second. */
export const gatheringRateOf = (player: Player, group: Pick<Group, 'heroes'>): number =>
  sumOf(membersOfGroup(player, group), 'pspd_QinHuang') / GATHERING_PER_UNIT;

/** Pixels per second of every team that goes to a legendary hero. */
export const speedToLegend = (): number => numberSetting(HERO_SPEED_SETTING) * speedFactor();

/** A march that stands ready at its home cell. `saveMarch` puts it on the map. */
export function newMarch(
  player: Player,
  group: Pick<Group, 'uid' | 'heroes' | 'figures'>,
  homeCell: Point,
  now: number,
  map = TREASURE,
): March {
  const team = membersOfGroup(player, group);
  const { name, icon } = profileOf(player);
  return {
    key: keyOf(group),
    map,
    leader: {
      uid: player.uid,
      name,
      head: icon,
      frame: framesOf(player, now).worn,
      server: OWN_REALM,
      legion: membershipOf(player).legion,
      side: 0,
    },
    group: group.uid,
    team: team.map((hero) => ({
      uid: hero.uid,
      id: hero.id,
      level: hero.level,
      star: hero.star,
      rank: hero.rank,
      quality: qualityOf(hero),
      troop: hero.troop,
      health: PER_10000,
    })),
    figures: figuresOf(player, group.figures),
    power: powerOf(player, team),
    status: Status.STATIONED,
    errand: Errand.GO,
    way: [],
    speed: speedOf(player, group, false, map),
    gone: 0,
    since: now,
    until: 0,
    setOut: now,
    at: cellCentre(homeCell.x, homeCell.y),
    target: homeCell,
    follows: '',
    homeCell,
    rate: gatheringRateOf(player, group),
    load: sumOf(team, 'pcount_QinHuang'),
    goods: '',
    coverUntil: 0,
    kills: 0,
    fight: null,
    next: Next.CONTINUE,
    grail: false,
  };
}
