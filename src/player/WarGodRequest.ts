/** What a request about the war god is for. His level, and the power that he needs, are in every reply. */
export enum WarGodRequest {
  OPEN_WINDOW = 1,
  UPGRADE = 2,
  GET_STATE = 3,
  REFRESH_PAGE = 4,
}
