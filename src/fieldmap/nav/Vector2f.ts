/** A point in map pixels: x to the right, y down. */
export interface Spot {
  x: number;
  y: number;
}

export class Vector2f implements Spot {
  constructor(
    public x = 0,
    public y = 0,
  ) {}

  setValue(x: number, y: number): this {
    this.x = x;
    this.y = y;
    return this;
  }
}

export function distance(a: Spot, b: Spot): number {
  const dx = a.x - b.x;
  const dy = a.y - b.y;
  return Math.sqrt(dx * dx + dy * dy);
}

/** Length of a route. */
export function wayLength(way: readonly Spot[]): number {
  let length = 0;
  for (let i = 1; i < way.length; i++) length += distance(way[i - 1], way[i]);
  return length;
}
