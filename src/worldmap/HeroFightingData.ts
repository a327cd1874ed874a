/** Souls of a hero that still have to fly to the player's bag. */
export interface HeroFightingData {
  heroID: number;
  num: number;
}
