import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, it } from 'vitest';
import { dataFolder } from '../server/testing/dataFolder';
import { DAY } from '../src/core/day';
import { replaceVersion, filesIn } from './exchange';
import { withPort } from './hostServices';
import { copyContent } from './publishedContent';

it('keeps files of older versions for a week, and the files of the operator', () => {
  const served = dataFolder();
  const write = (folder: string, files: string[]) => {
    for (const file of files) {
      mkdirSync(dirname(join(folder, file)), { recursive: true });
      writeFileSync(join(folder, file), '');
    }
  };
  const publish = (day: number, ...files: string[]) => {
    const next = dataFolder();
    write(next, ['index.html', 'host/servers', ...files]);
    replaceVersion(next, served, day * DAY * 1000);
    return filesIn(served).filter((file) => file.startsWith('assets/'));
  };
  publish(0, 'assets/one.js');
  write(served, ['robots.txt']);
  writeFileSync(join(served, 'host/servers'), 'two servers');
  expect(publish(90, 'assets/two.js').sort()).toEqual(['assets/one.js', 'assets/two.js']);
  expect(publish(91, 'assets/three.js')).toHaveLength(3);
  expect(publish(98, 'assets/three.js').sort()).toEqual(['assets/three.js', 'assets/two.js']);
  expect(filesIn(served)).toContain('robots.txt');
  expect(readFileSync(join(served, 'host/servers'), 'utf8')).toBe('two servers');
  // A full disk can leave the list of old files empty. The next version must still be published.
  writeFileSync(join(served, '.old.json'), '');
  expect(publish(99, 'assets/four.js')).toHaveLength(3);
});

it('a new port changes only the first server in the list of the operator', () => {
  const two = `[
  { "name": "Rivers", "port" : 8081, "status": 3 },
  { "name": "Hills", "port": 8082 }
]`;
  expect(withPort(two, 9000)).toBe(two.replace('8081', '9000'));
  expect(JSON.parse(withPort('', 9000))).toMatchObject([{ id: 1, port: 9000 }]);
});

it('pages that are still open load their old screens, and apps load the new ones', () => {
  const [content, served] = [dataFolder(), dataFolder()];
  const screen = 'res/fg/Shop.fui';
  mkdirSync(join(content, dirname(screen)), { recursive: true });
  const publish = (text: string) => {
    writeFileSync(join(content, screen), text);
    const next = dataFolder();
    const addresses = copyContent(content, next);
    replaceVersion(next, served);
    return addresses[screen];
  };
  const addresses = [publish('a button'), publish('another button'), screen];
  expect(addresses.map((address) => readFileSync(join(served, address), 'utf8'))).toEqual([
    'a button',
    'another button',
    'another button',
  ]);
});
