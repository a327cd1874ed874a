import type { GameServer } from './GameServer';

const watchers: ((server: GameServer) => void)[] = [];

/** Runs every second, for what happens in the world without anybody asking. */
export function everySecond(happen: (server: GameServer) => void): void {
  watchers.push(happen);
}

export function passSecond(server: GameServer): void {
  for (const happen of watchers) {
    try {
      happen(server);
    } catch (error) {
      server.report(error);
    }
  }
}
