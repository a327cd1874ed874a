/** A pair of coordinates; views into the simulator's arrays serve as well as plain lists. */
export interface Vec2 {
  [index: number]: number;
}

export type Pair = [number, number];

/** Vector operations. All return new pairs, except `shift` and `set`, which change their first argument. */
export const Vector = {
  invert: (a: Vec2): Pair => [-a[0], -a[1]],
  dotProduct: (a: Vec2, b: Vec2): number => a[0] * b[0] + a[1] * b[1],
  multiply: (a: Vec2, s: number): Pair => [a[0] * s, a[1] * s],
  divide: (a: Vec2, s: number): Pair => [a[0] / s, a[1] / s],
  add: (a: Vec2, b: Vec2): Pair => [a[0] + b[0], a[1] + b[1]],
  subtract: (a: Vec2, b: Vec2): Pair => [a[0] - b[0], a[1] - b[1]],
  shift<T extends Vec2>(a: T, b: Vec2): T {
    a[0] += b[0];
    a[1] += b[1];
    return a;
  },
  /** Copies `b` into `a`, rounded down to hundredths. */
  set<T extends Vec2>(a: T, b: Vec2): T {
    a[0] = Math.floor(b[0] * 100) / 100;
    a[1] = Math.floor(b[1] * 100) / 100;
    return a;
  },
  abs: (a: Vec2): number => Math.sqrt(a[0] * a[0] + a[1] * a[1]),
  absSq: (a: Vec2): number => a[0] * a[0] + a[1] * a[1],
  det: (a: Vec2, b: Vec2): number => a[0] * b[1] - a[1] * b[0],
  /** A zero vector has no direction and stays zero. */
  normalize(a: Vec2): Pair {
    const length = Vector.abs(a);
    return length === 0 ? [0, 0] : [a[0] / length, a[1] / length];
  },
  leftOf: (a: Vec2, b: Vec2, c: Vec2): number => Vector.det(Vector.subtract(a, c), Vector.subtract(b, a)),
  distSqPointLineSegment(a: Vec2, b: Vec2, c: Vec2): number {
    const along = Vector.subtract(b, a);
    const share = Vector.dotProduct(Vector.subtract(c, a), along) / Vector.absSq(along);
    if (!(share > 0)) return Vector.absSq(Vector.subtract(c, a));
    if (share > 1) return Vector.absSq(Vector.subtract(c, b));
    return Vector.absSq(Vector.subtract(c, Vector.add(a, Vector.multiply(along, share))));
  },
};
