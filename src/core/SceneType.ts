/** Scenes of the game; 0 means no scene. Links in tables use these numbers. */
export enum SceneType {
  LOGIN = 1,
  HOME = 2,
  WMAP = 3,
  RMAP = 4,
  BATTLE = 5,
  HEGEMONY = 6,
}
