/**
 * Both static methods have empty bodies, so calling them changes nothing.
 */
export class WarehouseData {
  static receiveLogin(): void {}

  static clearData(): void {}
}
