import { FOOD, GOLD, SILVER } from '../server/player/attributes';
import { countInBag } from '../server/player/rewards';
import { table } from '../server/core/tables';
import { cityOfStage } from '../src/worldmap/rules';
import { CAMPAIGN_WON, type Bot } from './pace/Bot';
import { playModes, progressOf } from './pace/modes';
import { openWorld } from './pace/world';

const NEVER_OPENS = 999;

/** Players who cannot pass a campaign stage for more days than this have a reason to stop playing. */
const LONGEST_DAYS_AT_STAGE = 3;

const SEED = Number(process.env.LUCK ?? 1);

/** Number of days to play. */
const days = Number(process.argv[2] ?? 60);

/** A day on which a player has won stages of the campaign. Days without a victory have no entry. */
interface Progress {
  /** Number of stages that the player has won until this day. */
  won: number;
  day: number;
  /** Why the player has won no more since then. */
  halt: string;
}

/** Simulates three players by the rules of the game and prints their progress: `npm run pace -- 14`. */
async function main(): Promise<void> {
  // The simulated players send no proof of their victories. So the server warns about each battle, and uses the result
  // that it has computed itself.
  console.warn = () => {};
  const { server, bots, goTo } = await openWorld(SEED);
  const dayOfLevel = bots.map(() => new Map<number, number>());
  const progress: Progress[][] = bots.map(() => [{ won: 0, day: 0, halt: '' }]);
  for (let day = 1; day <= days; day++) {
    playDay(bots, (hour) => goTo(day - 1, hour));
    bots.forEach((bot, i) => noteProgress(bot, day, dayOfLevel[i], progress[i]));
    if (day <= 7 || day % 7 === 0 || day === days) printDay(bots, day);
  }

  printDelays(bots, progress);
  printFirstDefeats(bots);
  console.log('\nday of level 10, 20, 32, 60');
  bots.forEach(({ habits }, i) =>
    console.log(`  ${habits.name}: ${[10, 20, 32, 60].map((level) => dayOfLevel[i].get(level) ?? '-').join(', ')}`),
  );
  printResources(bots);
  console.log('\nprogress in battle modes');
  for (const bot of bots) console.log(`  ${bot.habits.name}: ${progressOf(bot) || 'none'}`);
  printFunctions(dayOfLevel);
  await server.close();
}

/** Prints on which day each player reached the levels at which functions of the game open. */
function printFunctions(dayOfLevel: Map<number, number>[]): void {
  console.log('\nfunctions open on day (careful, usual, lazy)');
  const functions = [...table('FUNCTION_LV').values()].filter(({ lv, icon }) => lv < NEVER_OPENS && icon);
  for (const { name, lv } of functions.sort((a, b) => a.lv - b.lv))
    console.log(`  level ${String(lv).padStart(2)} ${name}: ${dayOfLevel.map((map) => map.get(lv) ?? '-').join(', ')}`);
}

/** Lets each player play at his usual hours. In the evening, thorough players also play the other battle modes. */
function playDay(bots: Bot[], goToHour: (hour: number) => void): void {
  for (let hour = 0; hour < 24; hour++) {
    for (const bot of bots) {
      if (!bot.habits.hours.includes(hour)) continue;
      goToHour(hour);
      const isFirstToday = hour === bot.habits.hours[0];
      bot.play(isFirstToday);
    }
  }
  bots.filter(({ habits }) => habits.thorough).forEach(playModes);
}

/** Notes the levels that a player has reached today, and how far he has come in the campaign. */
function noteProgress(bot: Bot, day: number, dayOfLevel: Map<number, number>, progress: Progress[]): void {
  const { level, stagesWon: won, stopReason: halt } = bot;
  // A player may have passed several levels today.
  for (let reached = level; reached > 0 && !dayOfLevel.has(reached); reached--) dayOfLevel.set(reached, day);
  const last = progress.at(-1)!;
  if (won > last.won) progress.push({ won, day, halt });
  else last.halt = halt;
}

/** Prints the level, power and resources of each player in the evening of a day, and why he stopped fighting. */
function printDay(bots: Bot[], day: number): void {
  console.log(`\nday ${day}`);
  console.table(
    Object.fromEntries(
      bots.map((bot) => [
        bot.habits.name,
        {
          level: bot.level,
          power: bot.power,
          city: bot.city,
          silver: countInBag(bot.player, SILVER),
          food: countInBag(bot.player, FOOD),
          gold: countInBag(bot.player, GOLD),
          'stopped by': bot.stopReason,
        },
      ]),
    ),
  );
}

/** The times in which a player won no stage for too many days, such as "days 4-9 (no food)". */
function delaysIn(progress: Progress[]): string[] {
  return progress.flatMap(({ day, halt }, i) => {
    const from = day + 1;
    const nextVictory = progress[i + 1]?.day ?? days + 1;
    const to = nextVictory - 1;
    const isDelay = to - from + 1 > LONGEST_DAYS_AT_STAGE && halt !== CAMPAIGN_WON;
    return isDelay ? [`days ${from}-${to} (${halt})`] : [];
  });
}

/** Prints when players could not pass a stage for many days, and what stopped them. */
function printDelays(bots: Bot[], progress: Progress[][]): void {
  console.log(`\nmore than ${LONGEST_DAYS_AT_STAGE} days at the same stage`);
  bots.forEach(({ habits, city }, i) => {
    const last = progress[i].at(-1)!;
    const end = last.halt === CAMPAIGN_WON ? `the last city fell on day ${last.day}` : `in city ${city}`;
    console.log(`  ${habits.name}: ${delaysIn(progress[i]).join(', ') || 'never'}; ${end}`);
  });
}

/** Prints how many stages players lost at the first try, in total and by city. */
function printFirstDefeats(bots: Bot[]): void {
  console.log('\nstages of the main campaign lost at the first try, by city');
  for (const { habits, lostAtFirst } of bots) {
    const defeatsByCity = new Map<number, number>();
    for (const city of lostAtFirst.map(cityOfStage)) defeatsByCity.set(city, (defeatsByCity.get(city) ?? 0) + 1);
    const list = [...defeatsByCity].map(([city, count]) => `${city}: ${count}`).join(', ');
    console.log(`  ${habits.name}: ${lostAtFirst.length}${list && ` (${list})`}`);
  }
}

/** Prints which items thorough players never spend, which items pile up, and which are always spent at once. */
function printResources(bots: Bot[]): void {
  const thorough = bots.filter(({ habits }) => habits.thorough);
  // Lists the items for which the condition holds with all these players, and how many each of them has.
  const itemsWhere = (fits: (gained: number, spent: number) => boolean) =>
    [...table('ITEM').values()]
      .filter(({ id }) =>
        thorough.every(({ ledger }) => {
          const { gained, spent } = ledger.get(id) ?? { gained: 0, spent: 0 };
          return gained > 0 && fits(gained, spent);
        }),
      )
      .map(({ id, name }) => `${name} ${thorough.map((bot) => short(countInBag(bot.player, id))).join('/')}`)
      .join(', ');
  console.log(`\nnever spent: ${itemsWhere((_, spent) => !spent) || 'nothing'}`);
  console.log(`\npiles up: ${itemsWhere((gained, spent) => spent > 0 && spent < gained / 2) || 'nothing'}`);
  console.log(`\nalways spent: ${itemsWhere((gained, spent) => spent > 0.98 * gained) || 'nothing'}`);
}

const short = (count: number) => (count < 10_000 ? String(count) : `${Math.round(count / 1000)}k`);

main().then(
  () => process.exit(0),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);
