import { fork } from 'node:child_process';
import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { fileURLToPath } from 'node:url';
import type { Followed } from './followLinks';

// Players who have just reached a level follow every link that they see: npx tsx tests/soak/links.ts [level …]
// Prints where each link leads. Links that lead to nothing useful come last. Needs the content: npm run content
const PLAYER_SCRIPT = fileURLToPath(new URL('followLinks.ts', import.meta.url));
const levels = process.argv.slice(2).map(Number);
if (!levels.length) for (let level = 3; level <= 20; level++) levels.push(level);

/** Links by text. A link that several players find, or one player in several scenes, is printed once. */
const foundLinks = new Map<string, { isWrong: boolean; levels: Set<number>; scenes: Set<string> }>();

/** The longest part of a row's text, which usually says what the row is about. */
const longestPart = (words: string) => words.split(', ').reduce((a, b) => (b.length > a.length ? b : a));

function addLink(level: number, { scene, window, words, leadsTo, faults }: Followed): void {
  // Leave out the name of the scene if a window is open in it.
  const end = leadsTo.replace(/^\w+ > /, '');
  const link = `${window}: ${longestPart(words)} > ${end}`.replace(/\d+/g, '#');
  const text = [link, ...faults].join('\n    ');
  const line = foundLinks.get(text) ?? { isWrong: faults.length > 0, levels: new Set(), scenes: new Set() };
  foundLinks.set(text, line);
  line.levels.add(level);
  line.scenes.add(scene);
}

console.log(`Players of levels ${levels.join(', ')} follow every link. This takes a few minutes.`);
const waiting = [...levels];
async function runPlayers(): Promise<void> {
  for (let level = waiting.shift(); level; level = waiting.shift()) {
    const player = fork(PLAYER_SCRIPT, [String(level)], { execArgv: ['--import', 'tsx'] });
    player.on('message', (followed: Followed) => addLink(level!, followed));
    const [code] = await once(player, 'exit');
    if (code)
      addLink(level, {
        scene: '',
        window: '',
        words: '',
        leadsTo: 'nothing',
        faults: ['the process of this player has failed'],
      });
  }
}
await Promise.all(Array.from({ length: Math.ceil(availableParallelism() / 2) }, runPlayers));

const sorted = [...foundLinks].sort(
  ([a, one], [b, other]) => Number(one.isWrong) - Number(other.isWrong) || (a < b ? -1 : 1),
);
for (const [text, { levels: reached, scenes }] of sorted)
  console.log(`${[...reached].sort((a, b) => a - b).join()} ${[...scenes].sort().join()} | ${text}`);
const wrong = sorted.filter(([, { isWrong }]) => isWrong).length;
console.log(`\n${foundLinks.size} links, ${wrong} with faults`);
process.exit(wrong ? 1 : 0);
