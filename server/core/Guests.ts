import type { Socket } from 'node:net';

/** Connections without a login that one address may have. Even a large school reconnects with fewer. */
const MAX_PER_ADDRESS = 2000;

/** Connections on which no player is logged in yet. If one address has too many, its oldest ones are closed. */
export class Guests {
  private readonly addresses = new Map<Socket, string>();
  private readonly byAddress = new Map<string, Set<Socket>>();

  constructor(private readonly enforced: boolean) {}

  /**
   * Adds a connection without a login, and closes the oldest one if this address has too many. Called a second time for
   * the same connection when the header of a proxy has revealed the client's address.
   */
  add(socket: Socket, address: string): void {
    this.delete(socket);
    const connections = this.byAddress.get(address) ?? new Set();
    this.byAddress.set(address, connections.add(socket));
    this.addresses.set(socket, address);
    const hasTooMany = connections.size > MAX_PER_ADDRESS;
    if (!this.enforced || !hasTooMany) return;
    const [oldest] = connections;
    this.delete(oldest);
    oldest.destroy();
  }

  delete(socket: Socket): void {
    const address = this.addresses.get(socket);
    if (address === undefined) return;
    this.addresses.delete(socket);
    const connections = this.byAddress.get(address)!;
    connections.delete(socket);
    if (!connections.size) this.byAddress.delete(address);
  }
}
