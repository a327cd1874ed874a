/*
 * Checks which servers a player sees, how they are grouped and which one is offered, using small
 * lists built by helpers. Servers get status 2 unless a case sets another one.
 */
import { expect, it } from 'vitest';
import type { ServerEntry } from './ServerEntry';
import { groupServers, recentServers, suggestServer, visibleServers } from './serverGroups';

const server = (id: number, status = 2): ServerEntry => ({ id, status, name: `S${id}`, ip: '', port: 1 });
const ids = (servers: readonly ServerEntry[]) => servers.map(({ id }) => id);
const upTo = (last: number) => Array.from({ length: last }, (_, i) => server(i + 1));

it.each([
  ['ordinary players', {}, [1, 2]],
  ['testers', { tester: true }, [1, 2, 3, 99999]],
  ['a store that reviews', { review: true }, [99999]],
  ['an audit', { audit: '2' }, [2]],
])('shows the right servers to %s', (_, rules, seen) => {
  // Built anew for each case, since a review or an audit overwrites the status of the server it
  // shows with 3.
  const all = [server(1, 5), server(2), server(3, 5), server(99999, 5)];
  expect(ids(visibleServers(all, { review: false, tester: false, ...rules }))).toEqual(seen);
});

it('groups servers by fifty, the newest first and test servers last', () => {
  const groups = groupServers([...upTo(120), server(90002)], null, ' Servers');
  // 120 / 50 rounds up to three groups, so the newest is named up to 150 but holds only 20
  // servers.
  expect(groups.map(({ name, list }) => [name, list[0].id, list.at(-1)!.id])).toEqual([
    ['101-150 Servers', 120, 101],
    ['51-100 Servers', 100, 51],
    ['1-50 Servers', 50, 1],
    ['test', 90002, 90002],
  ]);
  expect(groupServers([], null, '')).toEqual([]);
});

it('groups servers by the ranges of the page, which may overlap', () => {
  const groups = groupServers(upTo(150), { '1-100': 'First', '50-150': 'Second' }, '');
  expect(groups.map(({ name, list }) => [name, list.length])).toEqual([
    ['First', 100],
    ['Second', 101],
  ]);
  const played = new Map(
    [10, 60, 70, 80, 90].map((id) => [
      String(id),
      { serverid: id, uptime: id === 10 ? 1000 : id, level: 1, imgid: '' },
    ]),
  );
  // Servers 60 to 90 lie in both ranges but count once. Server 10 has the latest time, 1000, and
  // 60 drops out as the fifth.
  expect(ids(recentServers(groups, played))).toEqual([10, 90, 80, 70]);
});

it.each([
  ['the recommended server', [server(1, 1), server(2, 2)], [2], 2],
  ['a server with room', [server(1, 2), server(2, 1), server(3, 1)], [], 2],
  ['the first server', [server(3, 2), server(1, 3)], [9], 1],
  ['any open server', [server(3, 2), server(4, 3), server(5, 5)], [], 4],
])('offers %s', (_, servers, recommended, expected) => {
  // A `random` of 0 picks the first recommended id. In the last case, status 5 rules out server 5,
  // so the search from the end finds 4.
  expect(suggestServer(servers, recommended, () => 0)?.id).toBe(expected);
});
