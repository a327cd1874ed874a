import { postsOf, postType } from '../seatRules';

/** Key of the group that contains all cities. Keys 0 to 8 are the groups of cities with a certain type of office. */
export const ALL_CITIES = 9;

interface City {
  id: number;
  officerid: string;
}

/** Groups to which a city belongs, each once: `ALL_CITIES`, and one for each type of its offices. */
const groupsOf = (city: City) => new Set([ALL_CITIES, ...postsOf(city).map((post) => postType(post) - 1)]);

/** Groups cities by the types of their offices. Cities that pay their officers more come first in each group. */
export function groupCities(cities: readonly City[], paysMore: (id: number) => boolean): Map<number, number[]> {
  const citiesByGroup = new Map<number, number[]>([[ALL_CITIES, []]]);
  const sorted = [...cities].sort((a, b) => Number(paysMore(b.id)) - Number(paysMore(a.id)) || a.id - b.id);
  for (const city of sorted)
    for (const group of groupsOf(city)) citiesByGroup.set(group, [...(citiesByGroup.get(group) ?? []), city.id]);
  return citiesByGroup;
}
