/** The folders of sound files. */
export enum SoundType {
  GUIDE = 0,
  HERO = 1,
  BUILD = 2,
  OTHER = 3,
}
