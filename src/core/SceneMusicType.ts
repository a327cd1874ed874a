/** Music slots: the scenes' own numbers, and one more. */
export enum SceneMusicType {
  LOGIN = 1,
  BATTLE = 5,
  CITYBATTLE = 7,
}
