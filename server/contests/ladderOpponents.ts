// Chooses the opponents whom the arena offers to a player, by their places on its ladder

export const OPPONENTS_OFFERED = 5;

/** Number of offered opponents whose place is better than the player's. */
const BETTER_OPPONENTS = 4;
/** Size of the range of places from which each opponent is chosen. */
const stepFor = (place: number) => Math.max(1, Math.ceil(place * 0.04));

/** The best place that is offered to a player on `place` (0 for none). */
export function bestOfferedPlace(place: number, length: number): number {
  const ownPlace = place || length + 1;
  return Math.max(1, ownPlace - BETTER_OPPONENTS * stepFor(ownPlace));
}

/**
 * Chooses the places of the opponents for a player on `place` (0 for none): four better ones and a worse one. The worse
 * his place, the further apart they are.
 */
export function chooseOpponentPlaces(place: number, length: number, random: () => number): number[] {
  const ownPlace = place || length + 1;
  // Each opponent is chosen from a range of `step` places: four ranges above the player's place, and one below it.
  const step = stepFor(ownPlace);
  const bestPlace = ownPlace - BETTER_OPPONENTS * step;
  const betterRanges = Array.from({ length: BETTER_OPPONENTS }, (_, i) => bestPlace + i * step);
  const worseRange = ownPlace + 1;
  const chosen = [...betterRanges, worseRange].map((firstPlace) => firstPlace + Math.floor(random() * step));
  const isOpponentPlace = (candidate: number) => candidate > 0 && candidate <= length && candidate !== ownPlace;
  const offered = chosen.filter(isOpponentPlace);
  // Near the first and the last place some of the chosen places don't exist. Take the nearest others instead.
  for (let distance = 1; distance <= length && offered.length < OPPONENTS_OFFERED; distance++)
    for (const near of [ownPlace - distance, ownPlace + distance])
      if (offered.length < OPPONENTS_OFFERED && isOpponentPlace(near) && !offered.includes(near)) offered.push(near);
  return offered.sort((a, b) => a - b);
}
