/** The device that the client runs on. */
export enum EquipmentPlatformType {
  PC = 1,
  ios,
  android,
}
