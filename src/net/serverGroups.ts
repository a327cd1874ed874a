import type { RecentServer, ServerEntry } from './ServerEntry';

export interface ServerGroup {
  name: string;
  list: ServerEntry[];
  min?: number;
  max?: number;
}

interface ServerRules {
  /** A store reviews this client: it sees one server of its own. */
  review: boolean;
  /** The one server that an audit shows. */
  audit?: number | string;
  /** Testers see hidden servers. */
  tester: boolean;
}

export const REVIEW_SERVER = 99999;
const FIRST_SERVER = 1;
const TEST_SERVERS = 90000;
const HIDDEN = 5;
const FULL = 3;
const GROUP = 50;
const RECENT = 4;

const idOf = (server: ServerEntry) => Number(server.id);

/** The servers that this player may see, in the order of the host page. */
export function visibleServers(all: readonly ServerEntry[], { review, audit, tester }: ServerRules): ServerEntry[] {
  const only = review ? REVIEW_SERVER : audit;
  if (only) {
    const server = all.find((entry) => idOf(entry) === Number(only));
    if (!server) return [];
    server.status = FULL;
    return [server];
  }
  return all.filter((server) => idOf(server) === FIRST_SERVER || server.status !== HIDDEN || tester);
}

/** By the host page's names for ranges of ids ("1-50"), else fifty by fifty; the newest servers come first. */
export function groupServers(
  servers: readonly ServerEntry[],
  tags: Record<string, string> | null | undefined,
  ending: string,
): ServerGroup[] {
  const newestFirst = [...servers].reverse();
  const groups: ServerGroup[] = [];
  if (tags) {
    for (const [range, name] of Object.entries(tags)) {
      const [min, max] = range.split('-').map(Number);
      groups.push({ name, min, max, list: newestFirst.filter((server) => idOf(server) >= min && idOf(server) <= max) });
    }
  } else {
    const ordinary = newestFirst.filter((server) => idOf(server) >= FIRST_SERVER && idOf(server) <= TEST_SERVERS);
    const highest = Math.max(0, ...ordinary.map(idOf));
    for (let first = Math.floor((highest - 1) / GROUP) * GROUP + 1; first > 0 && highest; first -= GROUP) {
      const last = first + GROUP - 1;
      groups.push({
        name: `${first}-${last}${ending}`,
        list: ordinary.filter((server) => idOf(server) >= first && idOf(server) <= last),
      });
    }
  }
  const tests = servers.filter((server) => idOf(server) > TEST_SERVERS);
  if (tests.length) groups.push({ name: 'test', list: tests });
  return groups;
}

/** What to offer somebody who has not played here: the recommended one, one that wants players, any that is open. */
export function suggestServer(
  servers: readonly ServerEntry[],
  recommended: readonly (number | string)[],
  random: () => number,
): ServerEntry | null {
  const drawn = recommended.length ? Number(recommended[Math.floor(random() * recommended.length)]) : null;
  return (
    servers.find((server) => idOf(server) === drawn) ??
    servers.find((server) => server.status === 1) ??
    servers.find((server) => idOf(server) === FIRST_SERVER) ??
    servers.findLast((server) => server.status < HIDDEN) ??
    null
  );
}

/** The servers where the account has played, the latest first. */
export function recentServers(
  groups: readonly ServerGroup[],
  played: ReadonlyMap<string, RecentServer>,
): ServerEntry[] {
  const uptime = (server: ServerEntry) => Number(played.get(String(server.id))?.uptime ?? 0);
  // Ranges may overlap: a server can stand in several groups.
  const known = new Set(groups.flatMap((group) => group.list).filter((server) => played.has(String(server.id))));
  return [...known].sort((a, b) => uptime(b) - uptime(a)).slice(0, RECENT);
}
