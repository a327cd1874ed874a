/** Kinds of sounds. Each kind has its own folder of files. */
export enum SoundType {
  GUIDE = 0,
  HERO = 1,
  BUILD = 2,
  OTHER = 3,
}
