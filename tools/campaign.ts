import { readFileSync, writeFileSync } from 'node:fs';
import { siegeOf } from '../server/battle/battles';
import { defendersOf } from '../server/campaign/campaign';
import { row, table } from '../server/core/tables';
import { strongestTeam } from '../server/heroes/teams';
import { battleRands, npcTeam, type NpcTeam } from '../src/battle/rules';
import { runBattle, useTables } from '../src/battle/sim/runBattle';
import type { BattleSetup } from '../src/battle/sim/types';
import { battleTables } from '../src/battle/testing/sampleBattle';
import { BattleType } from '../src/core/BattleType';
import { cityOfStage, placeOfStage, rowsFrom, stageId, SOLDIERS_FACTOR } from '../src/worldmap/rules';
import { readTable } from './content/tables';
import { firstLoss, readBooks } from './pace/firstLoss';
import type { Lord } from './pace/Lord';
import { openWorld } from './pace/world';

/**
 * Writes how strong the campaign's opponents are: `npx tsx tools/campaign.ts`. Teams of one power are not equally hard to beat. So
 * each is as strong as it may be for players to win nine times in ten when they show a tenth more than the stage. The same numbers
 * always give the same tables.
 */

/**
 * With how much power, in thousands, players get through each city's last stage. From the middle on, careful ones have it about when
 * their level opens the city; a siege helps the others.
 */
const NEEDED = [
  50, 118, 130, 155, 176, 212, 250, 288, 321, 356, 387, 416, 442, 470, 511, 552, 604, 656, 704, 748, 804, 933, 985,
  1022,
];
/** A city begins where the one before it has ended, and a step above. */
const FIRST_STEP = 0.2;
/** In the first and in the last cities it is the keep that holds lords up, not the way there. */
const FIRST_CITIES = 8;
const LAST_CITIES = 19;
const WAY = 0.88;
/** Whoever trains nobody gets to the keep of the second city and loses there, but has the books that it takes. */
const FIRST_LOSS = 2;
const WAY_TO_FIRST_LOSS = 0.76;
const LAST_KEEPS = 1.23;
/** With how much power they are ready for its hero, who is harder to beat than his keep was when it fell: no siege wears him down. */
const HEROES_NEED = [45, 60, 78, 93, 190, ...NEEDED.slice(5, 14), 493, 511, 527, 544, 563, 585, 607, 630, 652, 674];
const HERO_FIGHTS = [1.03, 1.07, 1.4];
/** The tutorial leads through the first city, which is made by hand. */
const BY_HAND = 1;
/** Half of the lords are new to such games, and overlook this share of what would make them stronger. */
const OVERLOOKED = 0.5;
const PLAYED_DAYS = 30;
const LUCKS = [1, 2, 3, 4];
const A_TENTH_MORE = 1.1;
const WINS = 0.9;
/** So many of the lords fight each team: those who have come nearest to the power. */
const PLAYERS = 12;
const TRIES = [0, 1, 2];
/** How far the measured strength may be off. */
const EXACT = 0.01;
/** That of all teams, in percent, while the lords play who then measure it. */
const USUAL = 90;

/** Columns of a stage. */
interface Opponents {
  power_show: number;
  strength: number;
}

interface Stage {
  id: number;
  /** The power that gets players through, in thousands. */
  needed: number;
}

/** A player's team as it was before some battle. */
interface Tester {
  /** As he sees it. */
  power: number;
  side: Pick<BattleSetup, 'atkInfos' | 'atkBaseArr'>;
}

/** Lords play the game as it is; their teams are not like those that chance makes. Of each lord, his team before each battle. */
async function testers(overlooks: number): Promise<Tester[][]> {
  const found: Tester[][] = [];
  for (const luck of LUCKS) {
    const { server, lords, goTo } = await openWorld(luck);
    for (const lord of lords) {
      const teams: Tester[] = [];
      found.push(teams);
      lord.overlooks = overlooks;
      const { battle } = lord;
      lord.battle = (type, instId) => {
        teams.push(testerOf(lord));
        return battle.call(lord, type, instId);
      };
    }
    for (let day = 0; day < PLAYED_DAYS; day++)
      for (const lord of lords)
        lord.habits.hours.forEach((hour, visit) => {
          goTo(day, hour);
          lord.play(!visit);
        });
    await server.close();
  }
  return found;
}

/** One who has lost for the first time, and has then followed the advice. */
async function learner(): Promise<Tester> {
  const { server, lords } = await openWorld(LUCKS[0]);
  const [lord] = lords;
  firstLoss(lord);
  readBooks(lord);
  const tester = testerOf(lord);
  await server.close();
  return tester;
}

function testerOf({ player, power }: Lord): Tester {
  const anybody: NpcTeam = { stage: '', level: 1, power: 1 };
  const { atkInfos, atkBaseArr } = siegeOf(player, strongestTeam(player), anybody, BattleType.COMBAT_TYPE_ZX);
  return { power, side: { atkInfos, atkBaseArr } };
}

/** Whether he beats the team of this stage when it has so many times the power that he shows. */
function beats({ power, side }: Tester, stage: number, times: number, luck: number): boolean {
  const mask = `${stage}-${luck}`;
  const setup: BattleSetup = {
    type: 100,
    mapId: 1,
    mask,
    rands: battleRands(mask),
    ...structuredClone(side),
    defInfos: npcTeam(defendersOf(stage, times * power)),
    defBaseArr: [{}],
  };
  return !!runBattle(setup, battleTables()).star;
}

/** How many times the power that players show a stage's team may have so that they win often enough. */
function edgeOf(stage: number, players: readonly Tester[]): number {
  const battles = players.flatMap((player) => TRIES.map((luck) => ({ player, luck })));
  let [beaten, tooStrong] = [0, 2];
  while (tooStrong - beaten > EXACT) {
    const edge = (beaten + tooStrong) / 2;
    let lost = 0;
    if (battles.some(({ player, luck }) => !beats(player, stage, edge, luck) && ++lost > (1 - WINS) * battles.length))
      tooStrong = edge;
    else beaten = edge;
  }
  return beaten;
}

/** Changes these columns of a table, row by row, and nothing else. */
function write(table: string, cells: ReadonlyMap<number, Opponents>): void {
  const path = `content/tables/${table}.json`;
  const { key } = readTable(table);
  const lines = readFileSync(path, 'utf8')
    .split('\n')
    .map((line) => {
      const changed = cells.get(Number(/^\[(\d+),/.exec(line)?.[1]));
      if (!changed) return line;
      const row = JSON.parse(line.replace(/,$/, '')) as unknown[];
      for (const [column, cell] of Object.entries(changed)) row[key.indexOf(column)] = cell;
      return `[${row.map((cell) => JSON.stringify(cell)).join(', ')}]${line.endsWith(',') ? ',' : ''}`;
    });
  writeFileSync(path, lines.join('\n'));
}

const shownAt = (needed: number) => 100 * Math.round((10 * needed) / A_TENTH_MORE);

/** Those whom players beat as soon as they show this power; `share` is how much of it the lords have who measure that. */
function opponents({ id, needed }: Stage, lords: readonly Tester[][], share = 1): Opponents {
  const apart = ({ power }: Tester) => Math.abs(power - 1000 * needed);
  const players = lords
    .map((teams) => teams.reduce((best, team) => (apart(team) < apart(best) ? team : best)))
    .sort((a, b) => apart(a) - apart(b))
    .slice(0, PLAYERS);
  const found = {
    power_show: shownAt(needed),
    strength: Math.floor((100 * A_TENTH_MORE * share * edgeOf(id, players)) / SOLDIERS_FACTOR),
  };
  console.log(`stage ${id}: shows ${found.power_show}, has ${found.strength} % of it`);
  return found;
}

function neededOnMainLine(id: number): number {
  const city = cityOfStage(id);
  const places = rowsFrom(stageId(city, 1), (stage) => row('FBCITY', stage)).length;
  const place = placeOfStage(id) + 1;
  const way = FIRST_STEP + ((1 - FIRST_STEP) * (place - 1)) / (places - 1);
  const needed = NEEDED[city - 2] + way * (NEEDED[city - 1] - NEEDED[city - 2]);
  const isLast = city >= LAST_CITIES;
  const toKeep = city === FIRST_LOSS ? WAY_TO_FIRST_LOSS : isLast || city <= FIRST_CITIES ? WAY : 1;
  return needed * (place < places ? toKeep : isLast ? LAST_KEEPS : 1);
}

function stagesOf(name: 'FBCITY' | 'FBCITYHERO', neededAt: (id: number) => number): Stage[] {
  const rows = [...table(name).values()].filter(({ id }) => cityOfStage(id) > BY_HAND);
  for (const one of rows) Object.assign(one, { power_show: shownAt(neededAt(one.id)), strength: USUAL });
  return rows.map(({ id }) => ({ id, needed: neededAt(id) }));
}

console.debug = console.warn = () => {};
const mainLine = stagesOf('FBCITY', neededOnMainLine);
const heroFights = stagesOf('FBCITYHERO', (id) => HEROES_NEED[cityOfStage(id) - 1] * HERO_FIGHTS[placeOfStage(id)]);
const taught = await learner();
const lords = [...(await testers(OVERLOOKED)), ...(await testers(0))];
useTables(battleTables());

const firstLost = mainLine.findLast(({ id }) => cityOfStage(id) === FIRST_LOSS)!.id;
const measured = (stages: readonly Stage[]) =>
  new Map(
    stages.map((stage) => [
      stage.id,
      stage.id === firstLost
        ? opponents(stage, [[taught]], taught.power / (1000 * stage.needed))
        : opponents(stage, lords),
    ]),
  );
const cities = measured(mainLine);
for (const name of ['FBCity_A', 'FBCity_B']) write(name, cities);
write('FBCityHero', measured(heroFights));
process.exit(0);
