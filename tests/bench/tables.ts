import { strToU8, zipSync } from 'fflate';
import { loader } from '../../src/engine/Loader';
import { startHeadless } from '../../src/engine/testing/headless';
import { parseTable } from '../../src/core/parseTable';
import { TemplateReader } from '../../src/core/TemplateReader';
import { measure } from './measure';

const TABLES = 320;
const ROWS = 60_000;

const key = ['id', 'name', 'type', 'cost', 'reward', 'lv', 'icon', 'text'];
const texts = Array.from({ length: TABLES }, (_, table) =>
  JSON.stringify({
    key,
    data: Array.from({ length: ROWS / TABLES }, (_, i) => [
      1000 * table + i,
      `Name ${i}`,
      i % 9,
      `3:10002:${i}`,
      `3:10001:${i},4:100${i % 9}:1`,
      i % 60,
      '',
      table ? 'A text' : 'A line\\nof text',
    ]),
  }),
);

export async function run(): Promise<string[]> {
  const json = measure(() => texts.forEach((text) => JSON.parse(text)), 7);
  const rows = measure(() => texts.forEach((text) => parseTable(text)), 7);

  startHeadless();
  const { log } = console;
  console.log = () => {};
  loader.set(
    TemplateReader.ZIP_template,
    zipSync(Object.fromEntries(texts.map((text, i) => [`T${i}.json`, strToU8(text)]))),
  );
  // Earlier measurements may have loaded the game's tables. Put them aside, so that the test tables can be loaded; they
  // are restored below.
  const gameTables = TemplateReader.value;
  TemplateReader.value = null;
  // Longest time in milliseconds for which reading the archive blocks all other code.
  let longest = 0;
  let last = performance.now();
  const watch = setInterval(() => {
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  });
  await new Promise((done) => TemplateReader.initTemplate_zip(null, done));
  clearInterval(watch);
  longest = Math.max(longest, performance.now() - last);
  console.log = log;

  TemplateReader.getTemplateArray('T7' as string, { type: 3 });
  const again = measure(() => TemplateReader.getTemplateArray('T7' as string, { type: 3 }), 7);
  const walk = measure(() => Object.values(TemplateReader.value!.T7).filter((row) => row.type == 3), 7);
  TemplateReader.value = gameTables;
  return [
    `${TABLES} tables with ${ROWS.toLocaleString('en')} rows are read in ${(rows / json).toFixed(2)} times the time of JSON.parse`,
    `nothing waits longer than ${longest.toFixed(0)} ms for them`,
    `a filtered list is there the second time in ${(again / walk).toFixed(4)} of a walk over the table`,
  ];
}
