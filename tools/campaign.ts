import { readFileSync, writeFileSync } from 'node:fs';
import { row, table } from '../server/core/tables';
import { strongestTeam } from '../server/heroes/teams';
import { battleRands, npcTeam, type NpcTeam } from '../src/battle/rules';
import { runBattle, useTables } from '../src/battle/sim/runBattle';
import type { BattleSetup } from '../src/battle/sim/types';
import { battleTables } from '../src/battle/testing/sampleBattle';
import { BattleType } from '../src/core/BattleType';
import { cityOfStage, placeOfStage, rowsFrom, stageId, SOLDIERS_FACTOR } from '../src/worldmap/rules';
import { readTable } from './content/tables';
import { fightUntilLoss, useAllBooks } from './pace/firstLoss';
import type { Bot } from './pace/Bot';
import { openWorld } from './pace/world';
import { defendersOf } from '../server/campaign/campaignBattles';
import { siegeOf } from '../server/battle/battleSetup';

/**
 * Computes the strength of the campaign's opponents and writes it into the tables: `npx tsx tools/campaign.ts`. Teams
 * of equal power are not equally hard to beat. Each stage therefore gets the strongest team that players with a tenth
 * more power than the stage shows still beat in nine of ten battles. The same constants always give the same tables.
 */

/**
 * Power in thousands with which players beat the last stage (the keep) of each city. From the middle of the campaign
 * on, careful players have this power at about the level that opens the city. Other players must first weaken the keep
 * by a siege.
 */
const POWER_FOR_CITY = [
  50, 118, 130, 155, 176, 212, 250, 288, 321, 356, 387, 416, 442, 470, 511, 552, 604, 656, 704, 748, 804, 933, 985,
  1022,
];
/**
 * The power that stages need rises from that of the previous city's keep (last stage) to that of the city's own keep.
 * The first stage already needs this share of the rise.
 */
const FIRST_STAGE_SHARE = 0.2;
/**
 * Up to city `EASY_WAY_UNTIL` and from city `EASY_WAY_FROM` on, only the keep (the last stage) is hard to beat. The
 * power that the earlier stages need is multiplied by this factor.
 */
const EASY_WAY_UNTIL = 8;
const EASY_WAY_FROM = 19;
const EASY_WAY_FACTOR = 0.88;
/**
 * Players who train no hero lose for the first time at the keep of this city. By then they own the experience books
 * with which they can win.
 */
const CITY_OF_FIRST_LOSS = 2;
const FIRST_LOSS_WAY_FACTOR = 0.76;
const LATE_KEEP_FACTOR = 1.23;
/**
 * Power in thousands with which players beat the hero of each city. He is harder to beat than the keep was, since no
 * siege weakens him.
 */
const POWER_FOR_CITY_HERO = [
  45,
  60,
  78,
  93,
  190,
  ...POWER_FOR_CITY.slice(5, 14),
  493,
  511,
  527,
  544,
  563,
  585,
  607,
  630,
  652,
  674,
];
const HERO_FIGHT_FACTORS = [1.03, 1.07, 1.4];
/** The tutorial leads through the first city, so its opponents are set by hand. */
const CITY_SET_BY_HAND = 1;
/** Half of the simulated players are new to such games, and miss this share of the possible improvements. */
const MISSED_BY_BEGINNERS = 0.5;
const PLAYED_DAYS = 30;
const SEEDS = [1, 2, 3, 4];
/** Players need this many times the power that a stage shows. */
const POWER_MARGIN = 1.1;
const WIN_RATE = 0.9;
/** Number of simulated players who fight each team: those whose power is nearest to that of the stage. */
const TESTERS_PER_STAGE = 12;
/** Each tester fights a team once with each of these numbers, which give the battle other random numbers. */
const LUCKS = [0, 1, 2];
/** Largest error of a measured strength, as a share of the players' power. */
const PRECISION = 0.01;
/**
 * Strength of all opponents, in percent, while the players are simulated. The final strengths are computed afterwards.
 */
const STRENGTH_WHILE_PLAYING = 90;

/** Columns that this tool writes for each stage (battle) of the campaign. */
interface Opponents {
  power_show: number;
  strength: number;
}

interface Stage {
  id: number;
  /** Power in thousands with which players win this stage. */
  needed: number;
}

/** A simulated player's team before one of his battles. */
interface Tester {
  /** Power that the game shows for this team. */
  power: number;
  side: Pick<BattleSetup, 'atkInfos' | 'atkBaseArr'>;
}

/**
 * Simulates players and returns, for each of them, his team before each battle. The opponents are measured against
 * these teams, since random teams would differ from those of real players.
 */
async function simulateTesters(missedShare: number): Promise<Tester[][]> {
  const teamsOfPlayers: Tester[][] = [];
  for (const seed of SEEDS) {
    const { server, bots, goTo } = await openWorld(seed);
    for (const bot of bots) {
      const teams: Tester[] = [];
      teamsOfPlayers.push(teams);
      bot.missedShare = missedShare;
      const { battle } = bot;
      // Before each battle, the bot's team at that time is added to the testers.
      bot.battle = (type, instId) => {
        teams.push(testerOf(bot));
        return battle.call(bot, type, instId);
      };
    }
    for (let day = 0; day < PLAYED_DAYS; day++)
      for (const bot of bots)
        bot.habits.hours.forEach((hour, visit) => {
          goTo(day, hour);
          const isFirstToday = visit === 0;
          bot.play(isFirstToday);
        });
    await server.close();
  }
  return teamsOfPlayers;
}

/** A player who has lost a battle for the first time and has then used his experience books, as the game advises. */
async function simulateFirstLoss(): Promise<Tester> {
  const { server, bots } = await openWorld(SEEDS[0]);
  const [bot] = bots;
  fightUntilLoss(bot);
  useAllBooks(bot);
  const tester = testerOf(bot);
  await server.close();
  return tester;
}

function testerOf({ player, power }: Bot): Tester {
  const anyOpponent: NpcTeam = { stage: '', level: 1, power: 1 };
  const { atkInfos, atkBaseArr } = siegeOf(player, strongestTeam(player), anyOpponent, BattleType.COMBAT_TYPE_ZX);
  return { power, side: { atkInfos, atkBaseArr } };
}

/**
 * Whether the tester beats the team of this stage if its power is `powerFactor` times his own. Each `luck` gives the
 * battle other random numbers.
 */
function beats({ power, side }: Tester, stage: number, powerFactor: number, luck: number): boolean {
  const mask = `${stage}-${luck}`;
  const setup: BattleSetup = {
    type: BattleType.COMBAT_TYPE_ZX,
    mapId: 1,
    mask,
    rands: battleRands(mask),
    ...structuredClone(side),
    defInfos: npcTeam(defendersOf(stage, powerFactor * power)),
    defBaseArr: [{}],
  };
  const isWon = runBattle(setup, battleTables()).star > 0;
  return isWon;
}

/** The highest power of a stage's team, as a multiple of the players' own, at which they still win often enough. */
function strongestBeaten(stage: number, players: readonly Tester[]): number {
  const battles = players.flatMap((player) => LUCKS.map((luck) => ({ player, luck })));
  const mostDefeats = (1 - WIN_RATE) * battles.length;
  const isTooStrong = (powerFactor: number): boolean => {
    let defeats = 0;
    for (const { player, luck } of battles) {
      if (!beats(player, stage, powerFactor, luck)) defeats++;
      // Battles take long, so the others are not fought.
      if (defeats > mostDefeats) return true;
    }
    return false;
  };
  // Halves the range between a power that is beaten and one that is too strong, until it is small enough.
  let [beaten, tooStrong] = [0, 2];
  while (tooStrong - beaten > PRECISION) {
    const middle = (beaten + tooStrong) / 2;
    if (isTooStrong(middle)) tooStrong = middle;
    else beaten = middle;
  }
  return beaten;
}

/**
 * Writes the new power and strength of each stage into its row of a table. `cells` has them by the id of the row. The
 * rest of the file stays as it is. Each row is a line such as `[90300101, "Gate", 5000],`.
 */
function writeColumns(table: string, cells: ReadonlyMap<number, Opponents>): void {
  const path = `content/tables/${table}.json`;
  const { key } = readTable(table);
  const lines = readFileSync(path, 'utf8')
    .split('\n')
    .map((line) => {
      const rowId = Number(/^\[(\d+),/.exec(line)?.[1]);
      const newCells = cells.get(rowId);
      if (!newCells) return line;
      const row = JSON.parse(line.replace(/,$/, '')) as unknown[];
      for (const [column, cell] of Object.entries(newCells)) row[key.indexOf(column)] = cell;
      const comma = line.endsWith(',') ? ',' : '';
      return `[${row.map((cell) => JSON.stringify(cell)).join(', ')}]${comma}`;
    });
  writeFileSync(path, lines.join('\n'));
}

/** The power that the game shows for a stage, from the needed power in thousands. Rounded to hundreds. */
const shownAt = (needed: number) => 100 * Math.round((10 * needed) / POWER_MARGIN);

/** The players whose power was once nearest to the needed one, each with the team that he had then. */
function testersFor(neededPower: number, teamsOfPlayers: readonly Tester[][]): Tester[] {
  const powerGap = ({ power }: Tester) => Math.abs(power - neededPower);
  return teamsOfPlayers
    .map((teams) => teams.reduce((best, team) => (powerGap(team) < powerGap(best) ? team : best)))
    .sort((a, b) => powerGap(a) - powerGap(b))
    .slice(0, TESTERS_PER_STAGE);
}

/**
 * Finds the strongest team that players with the needed power still beat. `testerShare` is the power of the testers, as a
 * share of the needed power.
 */
function measureOpponents(stage: Stage, teamsOfPlayers: readonly Tester[][], testerShare = 1): Opponents {
  const { id, needed: neededThousands } = stage;
  const testers = testersFor(1000 * neededThousands, teamsOfPlayers);
  const power_show = shownAt(neededThousands);
  // Both percentages refer to the power that the stage shows. Players need `POWER_MARGIN` times that power.
  const testerPercent = 100 * POWER_MARGIN * testerShare;
  const beatenShareOfTester = strongestBeaten(id, testers);
  const beatenPercent = testerPercent * beatenShareOfTester;
  // The server multiplies the strength by `SOLDIERS_FACTOR` before each battle.
  const strength = Math.floor(beatenPercent / SOLDIERS_FACTOR);
  console.log(`stage ${id}: shows ${power_show}, has ${strength} % of it`);
  return { power_show, strength };
}

/** The power in thousands with which players win a stage of the main campaign. */
function neededOnMainLine(id: number): number {
  const city = cityOfStage(id);
  const stagesOfCity = rowsFrom(stageId(city, 1), (stage) => row('FBCITY', stage)).length;
  const stageNumber = placeOfStage(id) + 1;
  const isKeep = stageNumber >= stagesOfCity;
  // In some cities the keep (last stage) is harder, or the stages before it are easier, than the even rise.
  return evenRise(city, stageNumber, stagesOfCity) * (isKeep ? keepFactor(city) : wayFactor(city));
}

/** Power of a stage if it rises by equal steps from the previous city's keep to the keep of this city. */
function evenRise(city: number, stageNumber: number, stagesOfCity: number): number {
  const [previousKeep, keep] = [POWER_FOR_CITY[city - 2], POWER_FOR_CITY[city - 1]];
  // From `FIRST_STAGE_SHARE` at the first stage to 1 at the keep.
  const shareOfRise = FIRST_STAGE_SHARE + ((1 - FIRST_STAGE_SHARE) * (stageNumber - 1)) / (stagesOfCity - 1);
  return previousKeep + shareOfRise * (keep - previousKeep);
}

const keepFactor = (city: number): number => (city >= EASY_WAY_FROM ? LATE_KEEP_FACTOR : 1);

/** The factor for the stages on the way to a city's keep. */
function wayFactor(city: number): number {
  if (city === CITY_OF_FIRST_LOSS) return FIRST_LOSS_WAY_FACTOR;
  return city >= EASY_WAY_FROM || city <= EASY_WAY_UNTIL ? EASY_WAY_FACTOR : 1;
}

/** The stages of a table with the power that each needs. */
function stagesOf(name: 'FBCITY' | 'FBCITYHERO', neededAt: (id: number) => number): Stage[] {
  const rows = [...table(name).values()].filter(({ id }) => cityOfStage(id) > CITY_SET_BY_HAND);
  // The simulated players fight against these values, not against those that an earlier run wrote into the table.
  for (const stage of rows)
    Object.assign(stage, { power_show: shownAt(neededAt(stage.id)), strength: STRENGTH_WHILE_PLAYING });
  return rows.map(({ id }) => ({ id, needed: neededAt(id) }));
}

console.debug = console.warn = () => {};
const mainLine = stagesOf('FBCITY', neededOnMainLine);
const heroFights = stagesOf(
  'FBCITYHERO',
  (id) => POWER_FOR_CITY_HERO[cityOfStage(id) - 1] * HERO_FIGHT_FACTORS[placeOfStage(id)],
);
const testerAfterLoss = await simulateFirstLoss();
const bots = [...(await simulateTesters(MISSED_BY_BEGINNERS)), ...(await simulateTesters(0))];
useTables(battleTables());

const stageOfFirstLoss = mainLine.findLast(({ id }) => cityOfStage(id) === CITY_OF_FIRST_LOSS)!.id;
const measureStages = (stages: readonly Stage[]) =>
  new Map(
    stages.map((stage) => [
      stage.id,
      stage.id === stageOfFirstLoss
        ? measureOpponents(stage, [[testerAfterLoss]], testerAfterLoss.power / (1000 * stage.needed))
        : measureOpponents(stage, bots),
    ]),
  );
const cities = measureStages(mainLine);
for (const name of ['FBCity_A', 'FBCity_B']) writeColumns(name, cities);
writeColumns('FBCityHero', measureStages(heroFights));
process.exit(0);
