/** The kinds of task lists; the server keys its lists by them. */
export enum TaskType {
  Daily = 1,
  Achievement = 2,
  City = 3,
  ServerMission = 4,
}
