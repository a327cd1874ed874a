/** An entry of the host page's server list. */
export interface ServerEntry {
  id: number | string;
  name: string;
  /** 1: has room; 3: full; 4: maintenance; 5: visible to testers only. */
  status: number;
  ip: string;
  port: number;
  /** Time at which the server opens, in Unix seconds. */
  stime?: number;
  cross?: number;
  serverId?: number;
  /** Server id that players know, if it differs from `id`. */
  actualId?: number | string;
}

export const MAINTENANCE = 4;

/** The account's character on one server. */
export interface RecentServer {
  serverid: number | string;
  /** Time of the last login on this server. */
  uptime: number | string;
  level?: number | string;
  /** Ids of the character's portrait and its frame, joined by ":". */
  imgid?: string;
}
