import { postsOf, postType } from '../seatRules';

/** Key of the group that contains all cities. Keys 0 to 8 are the groups of cities with a certain type of office. */
export const ALL_CITIES = 9;

interface City {
  id: number;
  officerid: string;
}

/** Groups cities by the types of their offices. Cities with a favour (extra pay for their officers) come first. */
export function groupCities(cities: readonly City[], isFavoured: (id: number) => boolean): Map<number, number[]> {
  const groups = new Map<number, number[]>([[ALL_CITIES, []]]);
  const sorted = [...cities].sort((a, b) => Number(isFavoured(b.id)) - Number(isFavoured(a.id)) || a.id - b.id);
  for (const city of sorted) {
    const typeGroups = postsOf(city).map((post) => postType(post) - 1);
    for (const group of new Set([ALL_CITIES, ...typeGroups]))
      groups.set(group, [...(groups.get(group) ?? []), city.id]);
  }
  return groups;
}
