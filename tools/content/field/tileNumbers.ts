/** The number of the first tile of each tile set. */
export const FIRST_TILE = { ground: 1, woods: 101, bridges: 201, country: 221, clouds: 301 };

/** Added to the number of a tile that is shown mirrored. */
export const MIRRORED = 2 ** 31;
