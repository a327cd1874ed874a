/** The scenes; 0 is no scene. Links name them by these numbers. */
export enum SceneType {
  LOGIN = 1,
  HOME = 2,
  WMAP = 3,
  RMAP = 4,
  BATTLE = 5,
  HEGEMONY = 6,
}
