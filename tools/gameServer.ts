import { existsSync } from 'node:fs';

export interface GameServer {
  port: number;
  close(): Promise<void>;
}

export interface GameServerOptions {
  /** 0 takes a free one. */
  port?: number;
  host?: string;
  /** Where accounts are kept; without it they end with the server. */
  data?: string;
}

/** The stand-in game server, when it is there. */
export async function startGameServer(options: GameServerOptions = {}): Promise<GameServer> {
  const file = new URL('../server/main.ts', import.meta.url);
  if (!existsSync(file)) return { port: 0, close: async () => {} };
  const { startServer } = (await import(file.href)) as { startServer(options: GameServerOptions): Promise<GameServer> };
  return startServer(options);
}
