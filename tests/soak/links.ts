import { fork } from 'node:child_process';
import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { Followed } from './followLinks';

// Lords who have just reached a level follow every link that they meet: npx tsx tests/soak/links.ts [level …]
// Lists where the links lead, and at the end those that lead to nothing that can be done there. Needs the content: npm run content
const LORD = fileURLToPath(new URL('followLinks.ts', import.meta.url));
const levels = process.argv.slice(2).map(Number);
if (!levels.length) for (let level = 3; level <= 20; level++) levels.push(level);

/** What several lords find, or one in several scenes, is one line. */
const lines = new Map<string, { isWrong: boolean; levels: Set<number>; scenes: Set<string> }>();

/** What a row asks for is its longest text. */
const shortOf = (words: string) => words.split(', ').reduce((a, b) => (b.length > a.length ? b : a));

function note(level: number, { scene, window, words, leadsTo, faults }: Followed): void {
  // Where nothing is open, the scene is what he sees.
  const end = leadsTo.replace(/^\w+ > /, '');
  const link = `${window}: ${shortOf(words)} > ${end}`.replace(/\d+/g, '#');
  const text = [link, ...faults].join('\n    ');
  const line = lines.get(text) ?? { isWrong: faults.length > 0, levels: new Set(), scenes: new Set() };
  lines.set(text, line);
  line.levels.add(level);
  line.scenes.add(scene);
}

const waiting = [...levels];
async function send(): Promise<void> {
  for (let level = waiting.shift(); level; level = waiting.shift()) {
    const lord = fork(LORD, [String(level)], { execArgv: ['--import', 'tsx'] });
    lord.on('message', (followed: Followed) => note(level!, followed));
    const [code] = await once(lord, 'exit');
    if (code) note(level, { scene: '', window: 'lord', words: '', leadsTo: 'the way ends here', faults: ['he fails'] });
  }
}
await Promise.all(Array.from({ length: Math.ceil(availableParallelism() / 2) }, send));

const sorted = [...lines].sort(
  ([a, one], [b, other]) => Number(one.isWrong) - Number(other.isWrong) || (a < b ? -1 : 1),
);
for (const [text, { levels: reached, scenes }] of sorted)
  console.log(`${[...reached].sort((a, b) => a - b).join()} ${[...scenes].sort().join()} | ${text}`);
const wrong = sorted.filter(([, { isWrong }]) => isWrong).length;
console.log(`\n${lines.size} links, ${wrong} with faults`);
process.exit(wrong ? 1 : 0);
