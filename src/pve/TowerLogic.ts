/**
 * Holds no state; its static methods do nothing and return nothing.
 */
export class TowerLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendCampaignTowerForeverActivityTimeReq(): void {}
}
