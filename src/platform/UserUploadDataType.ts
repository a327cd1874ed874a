/** Kinds of reports about the player. Native apps and host pages use the same numbers. */
export enum UserUploadDataType {
  CREATE_ROLE = 1,
  ENTER_GAME,
  LEVEL_UP,
  CREATE_NAME,
  CHANG_NAME,
  ENTER_GAMESTART,
  GAME_MAINSTART,
  SELECT_SERVER,
  CHANG_FRAME,
  CHANG_AVATAR,
  MAIN_TASK,
  BEGINNERS_GUIDE,
  PAR_FIRSTLOAD50 = 50,
  PAR_FIRSTLOAD100 = 100,
}
