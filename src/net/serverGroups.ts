import type { RecentServer, ServerEntry } from './ServerEntry';

export interface ServerGroup {
  name: string;
  list: ServerEntry[];
  min?: number;
  max?: number;
}

interface ServerRules {
  /** True while an app store reviews this version of the client. Only the server `REVIEW_SERVER` is then shown. */
  review: boolean;
  /** Id of the only server to show while the host page reports an audit (`isAudit`). */
  audit?: number | string;
  /** Whether the player is a tester. Testers also see servers with status `HIDDEN`. */
  tester: boolean;
}

export const REVIEW_SERVER = 99999;
const FIRST_SERVER = 1;
const TEST_SERVERS = 90000;
const HIDDEN = 5;
const FULL = 3;
const SERVERS_PER_GROUP = 50;
const MOST_RECENT_SERVERS = 4;

const idOf = (server: ServerEntry) => Number(server.id);

/** Servers that this player may see, in the order of the host page. */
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

/**
 * Groups servers by the host page's ranges ("1-50") or, without ranges, by fifty ids. The newest servers come first.
 */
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
    for (
      let first = Math.floor((highest - 1) / SERVERS_PER_GROUP) * SERVERS_PER_GROUP + 1;
      first > 0 && highest;
      first -= SERVERS_PER_GROUP
    ) {
      const last = first + SERVERS_PER_GROUP - 1;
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

/** Server for a new player: a recommended one, else a server with room, else any open server. */
export function suggestServer(
  servers: readonly ServerEntry[],
  recommended: readonly (number | string)[],
  random: () => number,
): ServerEntry | null {
  const recommendedId = recommended.length ? Number(recommended[Math.floor(random() * recommended.length)]) : null;
  return (
    servers.find((server) => idOf(server) === recommendedId) ??
    servers.find((server) => server.status === 1) ??
    servers.find((server) => idOf(server) === FIRST_SERVER) ??
    servers.findLast((server) => server.status < HIDDEN) ??
    null
  );
}

/** Returns up to `MOST_RECENT_SERVERS` servers where the account has played, the latest first. */
export function recentServers(
  groups: readonly ServerGroup[],
  played: ReadonlyMap<string, RecentServer>,
): ServerEntry[] {
  const uptime = (server: ServerEntry) => Number(played.get(String(server.id))?.uptime ?? 0);
  // The ranges of the groups may overlap, so a server can be in several groups. The `Set` keeps it only once.
  const playedServers = new Set(
    groups.flatMap((group) => group.list).filter((server) => played.has(String(server.id))),
  );
  return [...playedServers].sort((a, b) => uptime(b) - uptime(a)).slice(0, MOST_RECENT_SERVERS);
}
