import { FOOD, GOLD, SILVER } from '../server/player/attributes';
import { startServer } from '../server/main';
import { owned } from '../server/player/rewards';
import { table } from '../server/core/tables';
import { DAY, HOUR } from '../src/core/day';
import { seeded } from '../src/core/seeded';
import { CAREFUL, DONE, LAZY, Lord, USUAL } from './pace/Lord';
import { playModes, reachedIn } from './pace/modes';

const NEVER = 999;
const FIRST_UID = 1001;

/** Days. Whoever stands longer before one stage has reason to leave. */
const PATIENCE = 3;

const LUCK = Number(process.env.LUCK ?? 1);

const days = Number(process.argv[2] ?? 60);

/** Plays three lords over the rules of the game and prints how they get on: `npm run pace -- 14`. */
async function main(): Promise<void> {
  // The reports of these battles carry no proof; what the server finds counts.
  console.warn = () => {};
  // The same luck each time, so that only what was changed makes a difference.
  Math.random = seeded(LUCK);
  const server = await startServer({ tutorial: true });
  const at = (seconds: number) => void (server.clockOffset = server.openedAt + seconds - Date.now() / 1000);
  at(0);
  const lords = [CAREFUL, USUAL, LAZY].map((habits, i) => new Lord(server, server.addLord(FIRST_UID + i), habits));
  const opened = lords.map(() => new Map<number, number>());
  const stages = lords.map(() => [{ won: 0, day: 0, halt: '' }]);
  for (let day = 1; day <= days; day++) {
    for (let hour = 0; hour < 24; hour++) {
      for (const lord of lords) {
        if (!lord.habits.hours.includes(hour)) continue;
        at((day - 1) * DAY + hour * HOUR);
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
              silver: owned(lord.player, SILVER),
              food: owned(lord.player, FOOD),
              gold: owned(lord.player, GOLD),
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
      .map(({ id, name }) => `${name} ${thorough.map((lord) => short(owned(lord.player, id))).join('/')}`)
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
