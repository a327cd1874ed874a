/** Kinds of task lists, as the server numbers them. */
export enum TaskType {
  Daily = 1,
  Achievement = 2,
  City = 3,
  ServerMission = 4,
}
