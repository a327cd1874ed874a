import { postsOf, postType } from '../seatRules';

/** Key of the group that holds every city; 0 to 8 are the kinds of posts. */
export const EVERY = 9;

interface City {
  id: number;
  officerid: string;
}

/** Cities by the kinds of posts that they have, those in favour first. */
export function groupCities(cities: readonly City[], isFavoured: (id: number) => boolean): Map<number, number[]> {
  const groups = new Map<number, number[]>([[EVERY, []]]);
  const sorted = [...cities].sort((a, b) => Number(isFavoured(b.id)) - Number(isFavoured(a.id)) || a.id - b.id);
  for (const city of sorted)
    for (const key of new Set([EVERY, ...postsOf(city).map((post) => postType(post) - 1)]))
      groups.set(key, [...(groups.get(key) ?? []), city.id]);
  return groups;
}
