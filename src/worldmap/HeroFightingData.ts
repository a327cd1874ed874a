/** Souls of a hero that still have to fly to the player. */
export interface HeroFightingData {
  heroID: number;
  num: number;
}
