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
  /** Whether the player is a tester. Testers also see servers with status `FOR_TESTERS`. */
  tester: boolean;
}

export const REVIEW_SERVER = 99999;
const FIRST_SERVER = 1;
/** Servers with higher ids are for tests. */
const LAST_ORDINARY_SERVER = 90000;
const HAS_ROOM = 1;
const FOR_TESTERS = 5;
const FULL = 3;
const SERVERS_PER_GROUP = 50;
const MOST_RECENT_SERVERS = 4;

const idOf = (server: ServerEntry) => Number(server.id);

/**
 * Servers that this player may see, in the order of the host page. Only testers see the servers for tests, but every
 * player sees the first server.
 */
export function visibleServers(all: readonly ServerEntry[], { review, audit, tester }: ServerRules): ServerEntry[] {
  const reviewedServer = review ? REVIEW_SERVER : audit;
  if (reviewedServer) return openedServer(all, Number(reviewedServer));
  return all.filter((server) => idOf(server) === FIRST_SERVER || server.status !== FOR_TESTERS || tester);
}

/** Only the server `id`, with a status that lets players enter, even if it is hidden or under maintenance. */
function openedServer(all: readonly ServerEntry[], id: number): ServerEntry[] {
  const server = all.find((entry) => idOf(entry) === id);
  if (!server) return [];
  server.status = FULL;
  return [server];
}

/**
 * Groups the servers for the player's choice. The host page can name ranges of ids (`namesByRange`, such as "1-50").
 * Otherwise each group has fifty ids and is called "1-50" with `serversWord`. Servers for tests are a last group.
 */
export function groupServers(
  servers: readonly ServerEntry[],
  namesByRange: Record<string, string> | null | undefined,
  serversWord: string,
): ServerGroup[] {
  // The host page lists the oldest server first.
  const newestFirst = [...servers].reverse();
  const groups = namesByRange ? groupByRanges(newestFirst, namesByRange) : groupByFifty(newestFirst, serversWord);
  const testServers = servers.filter((server) => idOf(server) > LAST_ORDINARY_SERVER);
  if (testServers.length) groups.push({ name: 'test', list: testServers });
  return groups;
}

function groupByRanges(servers: readonly ServerEntry[], namesByRange: Record<string, string>): ServerGroup[] {
  return Object.entries(namesByRange).map(([range, name]) => {
    const [min, max] = range.split('-').map(Number);
    return { name, min, max, list: serversBetween(servers, min, max) };
  });
}

/** Returns groups for the ids 1 to 50, 51 to 100 and so on, the highest ids first. */
function groupByFifty(servers: readonly ServerEntry[], serversWord: string): ServerGroup[] {
  const ordinaryServers = serversBetween(servers, FIRST_SERVER, LAST_ORDINARY_SERVER);
  const highestId = Math.max(0, ...ordinaryServers.map(idOf));
  const groups: ServerGroup[] = [];
  for (let group = Math.ceil(highestId / SERVERS_PER_GROUP); group > 0; group--) {
    const last = group * SERVERS_PER_GROUP;
    const first = last - SERVERS_PER_GROUP + 1;
    groups.push({ name: `${first}-${last}${serversWord}`, list: serversBetween(ordinaryServers, first, last) });
  }
  return groups;
}

function serversBetween(servers: readonly ServerEntry[], firstId: number, lastId: number): ServerEntry[] {
  return servers.filter((server) => idOf(server) >= firstId && idOf(server) <= lastId);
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
    servers.find((server) => server.status === HAS_ROOM) ??
    servers.find((server) => idOf(server) === FIRST_SERVER) ??
    servers.findLast((server) => server.status < FOR_TESTERS) ??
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
