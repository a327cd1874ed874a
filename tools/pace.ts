import { FOOD, GOLD, SILVER } from '../server/player/attributes';
import { countInBag } from '../server/player/rewards';
import { table } from '../server/core/tables';
import { cityOfStage } from '../src/worldmap/rules';
import { DONE, type Lord } from './pace/Lord';
import { playModes, reachedIn } from './pace/modes';
import { openWorld } from './pace/world';

const NEVER = 999;

/** Days. Whoever stands longer before one stage has reason to leave. */
const PATIENCE = 3;

const LUCK = Number(process.env.LUCK ?? 1);

const days = Number(process.argv[2] ?? 60);

/** Plays three lords over the rules of the game and prints how they get on: `npm run pace -- 14`. */
async function main(): Promise<void> {
  // The reports of these battles carry no proof; what the server finds counts.
  console.warn = () => {};
  const { server, lords, goTo } = await openWorld(LUCK);
  const opened = lords.map(() => new Map<number, number>());
  const stages = lords.map(() => [{ won: 0, day: 0, halt: '' }]);
  for (let day = 1; day <= days; day++) {
    for (let hour = 0; hour < 24; hour++) {
      for (const lord of lords) {
        if (!lord.habits.hours.includes(hour)) continue;
        goTo(day - 1, hour);
        lord.play(hour === lord.habits.hours[0]);
      }
    }
    lords.filter(({ habits }) => habits.thorough).forEach(playModes);
    lords.forEach(({ level, stages: won, halt }, i) => {
      for (let one = level; one > 0 && !opened[i].has(one); one--) opened[i].set(one, day);
      const last = stages[i].at(-1)!;
      if (won > last.won) stages[i].push({ won, day, halt });
      else last.halt = halt;
    });
    if (day <= 7 || day % 7 === 0 || day === days) {
      console.log(`\nday ${day}`);
      console.table(
        Object.fromEntries(
          lords.map((lord) => [
            lord.habits.name,
            {
              level: lord.level,
              power: lord.power,
              city: lord.city,
              silver: countInBag(lord.player, SILVER),
              food: countInBag(lord.player, FOOD),
              gold: countInBag(lord.player, GOLD),
              'stopped by': lord.halt,
            },
          ]),
        ),
      );
    }
  }
  console.log(`\nstood more than ${PATIENCE} days before one stage`);
  lords.forEach(({ habits, city }, i) => {
    const stands = stages[i].flatMap(({ day, halt }, at) => {
      const next = stages[i][at + 1]?.day ?? days + 1;
      return next - day - 1 > PATIENCE && halt !== DONE ? [`days ${day + 1}-${next - 1} (${halt})`] : [];
    });
    const end = stages[i].at(-1)!;
    console.log(
      `  ${habits.name}: ${stands.join(', ') || 'never'}${end.halt === DONE ? `; the last city fell on day ${end.day}` : `; in city ${city}`}`,
    );
  });
  console.log('\nstages of the main line lost at the first try, by city');
  for (const { habits, lostAtFirst } of lords) {
    const cities = new Map<number, number>();
    for (const stage of lostAtFirst) cities.set(cityOfStage(stage), (cities.get(cityOfStage(stage)) ?? 0) + 1);
    const list = [...cities].map(([city, count]) => `${city}: ${count}`).join(', ');
    console.log(`  ${habits.name}: ${lostAtFirst.length}${list && ` (${list})`}`);
  }
  console.log('\nday of level 10, 20, 32, 60');
  lords.forEach(({ habits }, i) =>
    console.log(`  ${habits.name}: ${[10, 20, 32, 60].map((lv) => opened[i].get(lv) ?? '-').join(', ')}`),
  );
  showResources(lords);
  console.log('\nmodes of battle');
  for (const lord of lords) console.log(`  ${lord.habits.name}: ${reachedIn(lord) || 'none'}`);
  console.log('\nfunctions open on day (careful, usual, lazy)');
  const functions = [...table('FUNCTION_LV').values()].filter(({ lv, icon }) => lv < NEVER && icon);
  for (const { name, lv } of functions.sort((a, b) => a.lv - b.lv))
    console.log(`  level ${String(lv).padStart(2)} ${name}: ${opened.map((map) => map.get(lv) ?? '-').join(', ')}`);
  await server.close();
}

/** Of whoever is thorough: what nobody spends, and what is always gone at once. */
function showResources(lords: Lord[]): void {
  const thorough = lords.filter(({ habits }) => habits.thorough);
  const named = (fits: (gained: number, spent: number) => boolean) =>
    [...table('ITEM').values()]
      .filter(({ id }) =>
        thorough.every(({ ledger }) => {
          const { gained, spent } = ledger.get(id) ?? { gained: 0, spent: 0 };
          return gained > 0 && fits(gained, spent);
        }),
      )
      .map(({ id, name }) => `${name} ${thorough.map((lord) => short(countInBag(lord.player, id))).join('/')}`)
      .join(', ');
  console.log(`\nnever spent: ${named((_, spent) => !spent) || 'nothing'}`);
  console.log(`\npiles up: ${named((gained, spent) => spent > 0 && spent < gained / 2) || 'nothing'}`);
  console.log(`\nalways spent: ${named((gained, spent) => spent > 0.98 * gained) || 'nothing'}`);
}

const short = (count: number) => (count < 10_000 ? String(count) : `${Math.round(count / 1000)}k`);

main().then(
  () => process.exit(0),
  (error) => {
    console.error(error);
    process.exit(1);
  },
);
