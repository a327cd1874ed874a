/** A game server, as the host page lists it. */
export interface ServerEntry {
  id: number | string;
  name: string;
  /** 4 is under maintenance, 5 shows only to testers. */
  status: number;
  ip: string;
  port: number;
  /** When it opens, in seconds. */
  stime?: number;
  cross?: number;
  serverId?: number;
  /** What players know the server by, where the list counts otherwise. */
  actualId?: number | string;
}

export const MAINTENANCE = 4;

/** What an account has on one server. */
export interface RecentServer {
  serverid: number | string;
  /** Time of the last login there. */
  uptime: number | string;
  level?: number | string;
  /** Ids of head and head frame, joined by ":". */
  imgid?: string;
}
