/** Kinds of background music: the numbers of the scenes, and one for city battles. */
export enum SceneMusicType {
  LOGIN = 1,
  BATTLE = 5,
  CITYBATTLE = 7,
}
