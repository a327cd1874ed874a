import { FIELD_LENGTH, FIELD_WIDTH, drawFarm, drawField, slanted } from './farms';
import { Site, randomAt } from './Site';

/** The edges of the ring of fields around a city, as multiples of the city's radius. */
const FIELD_RING = { inner: 1.05, outer: 2.1 };
/** Least distance from roads and rivers, in units. */
const DISTANCE_OF_FIELDS = 36;
/** The share of farms among the fields. */
const FARM_SHARE = 0.17;

/** Draws fields and farms in a ring around each place that stays free for a city. */
export function drawFields(site: Site): void {
  for (const [placeX, placeY, radius] of site.terrain.plan.places ?? []) {
    const pointAt = slanted(placeX, placeY);
    // Fields are longer than wide, so these are enough in both directions.
    const fieldsToEdge = Math.ceil((radius * 2.2) / FIELD_WIDTH);
    for (let row = -fieldsToEdge; row <= fieldsToEdge; row++)
      for (let column = -fieldsToEdge; column <= fieldsToEdge; column++) {
        const [x, y] = pointAt(column * FIELD_LENGTH, row * FIELD_WIDTH);
        // The ring is an ellipse, since the land is seen at an angle.
        const distance = Math.hypot(x - placeX, (y - placeY) * 1.5) / radius;
        if (distance >= FIELD_RING.inner && distance <= FIELD_RING.outer) drawFieldAt(site, x, y);
      }
  }
}

/** Whether a field can be here. Fields form groups, whose edges `irregularity`, from 0 to 1, makes uneven. */
function isFarmland(site: Site, x: number, y: number, irregularity: number): boolean {
  const { terrain } = site;
  const isInCity = terrain.cityGroundAt(x, y) > 0.5;
  const isInGroup = terrain.farmland(x, y) + irregularity * 0.3 >= 0.16;
  if (isInCity || !isInGroup || !site.isNear(x, y)) return false;
  const isInWood = () => terrain.woodDensityAt(x, y) > 0.16;
  return site.isFree(x, y, DISTANCE_OF_FIELDS) && terrain.isEven(x, y) && !isInWood();
}

/** Draws a field, or sometimes a farm, if the ground is suitable. */
function drawFieldAt(site: Site, x: number, y: number): void {
  const { context, terrain } = site;
  const random = randomAt(terrain.plan.seed + 3, Math.round(x), Math.round(y));
  if (!isFarmland(site, x, y, random())) return;
  site.fields.push([x, y]);
  const isFarm = random() < FARM_SHARE;
  const season = terrain.seasonAt(x, y);
  if (isFarm) site.standing.push({ y, draw: () => drawFarm(context, x, y, season, random) });
  else drawField(context, x, y, season, random);
}
