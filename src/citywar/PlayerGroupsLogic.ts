export class PlayerGroupsLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGroupsGetAllGroupsReq(): void {}
}
