import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { EXPERIENCE, stageAndLevel, WAITING } from '../../src/pve/monsterHunt/hunterRules';
import { SILVER } from '../player/attributes';
import { type Quarry } from '../field/quarries';
import { heroRows } from '../heroes/heroes';
import { ITEM } from '../player/rewards';
import { setting } from '../core/tables';
import { translate } from '../core/translation';

// Creates the monsters that a hunter can summon: random ones of different quality, and a master at the end of each
// stage.

const TROPHY_ITEM = 20817;
export const LEVELS_PER_STAGE = 10;
/**
 * `power` is that of a monster on the first level. Each further level adds `perLevel`, and each higher quality adds the
 * share `perQuality`. `master` is the factor for the master at the end of a stage.
 */
const MONSTERS = { power: 150_000, perLevel: 3200, perQuality: 0.05, master: 1.05 };
/** Percentage of monsters of each quality, from the lowest. */
const QUALITIES = [32, 28, 20, 11, 6, 3];
const TITLES = [
  translate('Poacher'),
  translate('Raider'),
  translate('Marauder'),
  translate('Outlaw'),
  translate('Warchief'),
  translate('Terror'),
];

/** A monster in a hunter's list. When it is summoned, it appears on the field map as a `Quarry`. */
export interface Slot extends Omit<Quarry, 'finder' | 'finderName' | 'legion' | 'slot' | 'since' | 'helpers'> {
  /** `WAITING`, `SUMMONED` or `HUNTED`. */
  status: number;
  /** When the monster was summoned, in server seconds. */
  since: number;
  /** The monster's cell on the field map. */
  cell: number;
}

/** Creates a random monster for a hunter's level. */
export function newMonster(hunterLevel: number): Slot {
  let chance = 100 * Math.random();
  const quality = 1 + QUALITIES.findIndex((share) => (chance -= share) < 0);
  const leaders = heroRows();
  const { id, name } = leaders[Math.floor(leaders.length * Math.random())];
  return monsterSlot(hunterLevel, quality, `${TITLES[quality - 1]} ${name}`, id, 1);
}

/** The master (main monster) at the end of a stage. Each stage always has the same one. */
export function newMaster(hunterLevel: number): Slot {
  const [stage] = stageAndLevel(hunterLevel);
  const strongHeroes = heroRows().filter(({ potential }) => potential >= 5);
  const { id, name } = strongHeroes[(5 * stage) % strongHeroes.length];
  const highestQuality = TITLES.length;
  return monsterSlot(hunterLevel, highestQuality, translate('{s1} the Untamed', name), id, MONSTERS.master);
}

/** Creates a monster for a hunter's level. Its power and reward grow with the level, the quality and `strength`. */
function monsterSlot(hunterLevel: number, quality: number, name: string, leader: number, strength: number): Slot {
  const [stage, levelInStage] = stageAndLevel(hunterLevel);
  const level = LEVELS_PER_STAGE * (stage - 1) + levelInStage;
  const powerAtLevel = (MONSTERS.power + MONSTERS.perLevel * (level - 1)) * strength;
  const power = Math.round(powerAtLevel * (1 + MONSTERS.perQuality * (quality - 1)));

  // The setting is "quality:factor of the reward in ten-thousandths,…".
  const rewardRate = Number(splitList(setting(Setting.HUNT_RATES))[quality - 1].split(':')[1]) / 10000;
  const amount = (base: number) => Math.round(base * rewardRate * strength);
  const trophies = `${ITEM}:${TROPHY_ITEM}:${amount(5 + stage)}`;
  const silver = `${ITEM}:${SILVER}:${amount(2000 + 500 * stage)}`;
  // Experience for the hunter's badge, not an item.
  const experience = `${ITEM}:${EXPERIENCE}:${amount(10)}`;
  const drop = [trophies, silver, experience].join();
  return { status: WAITING, since: 0, cell: 0, quality, name, leader, level, power, drop };
}
