import { readFileSync, writeFileSync } from 'node:fs';
import { siegeOf } from '../server/battle/battles';
import { strongestTeam } from '../server/heroes/teams';
import { battleRands, npcTeam, type NpcTeam } from '../src/battle/rules';
import { runBattle, useTables } from '../src/battle/sim/runBattle';
import type { BattleSetup } from '../src/battle/sim/types';
import { battleTables } from '../src/battle/testing/sampleBattle';
import { BattleType } from '../src/core/BattleType';
import { cityOfStage, teamSeed, WITH_SOLDIERS } from '../src/worldmap/rules';
import { readTable, rowsOf } from './content/tables';
import { openWorld } from './pace/world';

/**
 * Writes how strong the campaign's opponents are, and who stands with their chief: `npx tsx tools/campaign.ts`. Players of one
 * power differ in what they do against one team, so each stage is as strong as nearly all of them can beat when it is their turn.
 */

/**
 * With how much power, in thousands, players get through each city's last stage. From the middle on, careful ones have it about when
 * their level opens the city; a siege helps the others.
 */
const NEEDED = [
  50, 93, 158, 200, 257, 307, 355, 395, 434, 480, 523, 562, 597, 635, 690, 745, 815, 885, 950, 1010, 1085, 1260, 1330,
  1380,
];
/** A city begins where the one before it has ended, and a step above. */
const FIRST_STEP = 0.2;
/** In the last cities it is the keep that holds lords up, not the way there. */
const LAST_CITIES = 19;
const WAY = 0.88;
const KEEP = 1.23;
/** With how much power they are ready for its hero, who is harder to beat than his keep was when it fell: no siege wears him down. */
const HEROES_NEED = [...NEEDED.slice(0, 14), 665, 690, 712, 735, 760, 790, 820, 850, 880, 910];
const HERO_FIGHTS = [1.03, 1.07, 1.4];
/** The first cities are made by hand: newcomers win there. */
const BY_HAND = 4;
const PLAYED_DAYS = 30;
const LUCKS = [1, 2, 3, 4];
/** How many times a player's power a usual team has when he beats it: a stage keeps the first team that is near it. */
const USUAL_EDGE = 1.12;
const NEAR = 0.03;
const MOST_TEAMS = 8;
/** So many may be too weak for their power, and so often the others may try. */
const LEFT_BEHIND = 1;
const TRIES = 2;
const shown = (power: number) => 100 * Math.round(power / WITH_SOLDIERS / 100);

/** A player's team as it was on some day. */
interface Tester {
  power: number;
  side: Pick<BattleSetup, 'atkInfos' | 'atkBaseArr'>;
}

/** Lords play the game as it is; their teams are not like those that chance makes. Of each lord, all his days. */
async function testers(): Promise<Tester[][]> {
  const found: Tester[][] = [];
  const anybody: NpcTeam = { stage: '', level: 1, power: 1 };
  for (const luck of LUCKS) {
    const { server, lords, goTo } = await openWorld(luck);
    const days = lords.map((): Tester[] => []);
    found.push(...days);
    for (let day = 0; day < PLAYED_DAYS; day++) {
      lords.forEach((lord, i) => {
        lord.habits.hours.forEach((hour, visit) => {
          goTo(day, hour);
          lord.play(!visit);
        });
        const { player } = lord;
        const { atkInfos, atkBaseArr } = siegeOf(player, strongestTeam(player), anybody, BattleType.COMBAT_TYPE_ZX);
        const power = atkInfos.reduce(
          (sum, { heroInfo, armyInfo }) => sum + (heroInfo.power ?? 0) + (armyInfo?.power ?? 0),
          0,
        );
        days[i].push({ power, side: { atkInfos, atkBaseArr } });
      });
    }
    await server.close();
  }
  return found;
}

/** Whether he beats this team when it has `edge` times his power. */
function beats({ power, side }: Tester, team: NpcTeam, edge: number): boolean {
  return Array.from({ length: TRIES }, (_, i) => `${team.stage}-${i}`).some((mask) => {
    const setup: BattleSetup = {
      type: 100,
      mapId: 1,
      mask,
      rands: battleRands(mask),
      ...structuredClone(side),
      defInfos: npcTeam({ ...team, power: edge * power }),
      defBaseArr: [{}],
    };
    return !!runBattle(setup, battleTables()).star;
  });
}

/** How many times their power a team may have so that nearly all players beat it. */
function edgeOf(team: NpcTeam, players: readonly Tester[]): number {
  let edge = USUAL_EDGE;
  for (let step = 0.16; step > 0.01; step /= 2) {
    let lost = 0;
    for (const player of players) if (!beats(player, team, edge) && ++lost > LEFT_BEHIND) break;
    edge += lost > LEFT_BEHIND ? -step : step;
  }
  return edge;
}

/** Changes one column of a table, row by row, and nothing else. */
function write(table: string, column: string, cells: ReadonlyMap<number, number>): void {
  const path = `content/tables/${table}.json`;
  const at = readTable(table).key.indexOf(column);
  const lines = readFileSync(path, 'utf8')
    .split('\n')
    .map((line) => {
      const cell = cells.get(Number(/^\[(\d+),/.exec(line)?.[1]));
      if (cell === undefined) return line;
      const row = JSON.parse(line.replace(/,$/, '')) as unknown[];
      row[at] = cell;
      return `[${row.map((cell) => JSON.stringify(cell)).join(', ')}]${line.endsWith(',') ? ',' : ''}`;
    });
  writeFileSync(path, lines.join('\n'));
}

console.debug = console.warn = () => {};
const lords = await testers();
useTables(battleTables());
const stages = rowsOf('FBCity_A').map(({ id, Img }) => ({ id: Number(id), chief: Number(Img) }));
const powers = new Map<number, number>();
const teams = new Map<number, number>();
for (const { id, chief } of stages) {
  const city = cityOfStage(id);
  if (city <= BY_HAND) continue;
  const places = stages.filter((stage) => cityOfStage(stage.id) === city).length;
  const way = FIRST_STEP + ((1 - FIRST_STEP) * ((id % 100) - 1)) / (places - 1);
  const needed = 1000 * (NEEDED[city - 2] + way * (NEEDED[city - 1] - NEEDED[city - 2]));
  const share = city < LAST_CITIES ? 1 : id % 100 === places ? KEEP : WAY;
  const apart = ({ power }: Tester) => Math.abs(power - needed);
  const players = lords.map((days) => days.reduce((best, day) => (apart(day) < apart(best) ? day : best)));
  let best = Infinity;
  for (let team = 0; team < MOST_TEAMS && best > NEAR; team++) {
    const edge = edgeOf({ stage: teamSeed({ id, team }), level: 2 * city, power: 1, chief }, players);
    const off = Math.abs(edge - USUAL_EDGE);
    if (off >= best) continue;
    best = off;
    teams.set(id, team);
    powers.set(id, shown(share * edge * needed));
  }
  console.log(`stage ${id}: team ${teams.get(id)} with ${powers.get(id)}`);
}
for (const name of ['FBCity_A', 'FBCity_B']) {
  write(name, 'power_show', powers);
  write(name, 'team', teams);
}
const heroFights = readTable('FBCityHero').data.map(([id]) => Number(id));
write(
  'FBCityHero',
  'power_show',
  new Map(
    heroFights
      .filter((id) => cityOfStage(id) > BY_HAND)
      .map((id) => [id, shown(1000 * USUAL_EDGE * HEROES_NEED[cityOfStage(id) - 1] * HERO_FIGHTS[(id % 100) - 1])]),
  ),
);
process.exit(0);
