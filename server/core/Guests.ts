import type { Socket } from 'node:net';

/** More than ever come back at once from one address. */
const MOST = 2000;

/** Lines on which nobody plays yet. When one address has too many, those that have waited longest have to go. */
export class Guests {
  private readonly addresses = new Map<Socket, string>();
  private readonly lines = new Map<string, Set<Socket>>();

  constructor(private readonly enforced: boolean) {}

  /** A proxy tells later from where somebody comes. */
  add(line: Socket, address: string): void {
    this.delete(line);
    const others = this.lines.get(address) ?? new Set();
    this.lines.set(address, others.add(line));
    this.addresses.set(line, address);
    if (!this.enforced || others.size <= MOST) return;
    const [oldest] = others;
    this.delete(oldest);
    oldest.destroy();
  }

  delete(line: Socket): void {
    const address = this.addresses.get(line);
    if (address === undefined) return;
    this.addresses.delete(line);
    const others = this.lines.get(address)!;
    others.delete(line);
    if (!others.size) this.lines.delete(address);
  }
}
