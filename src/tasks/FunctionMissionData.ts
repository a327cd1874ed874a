export class FunctionMissionData {
  private static _inst: FunctionMissionData | null = null;

  static get inst(): FunctionMissionData {
    return (FunctionMissionData._inst ??= new FunctionMissionData());
  }

  receiveLogin(): void {}

  clearData(): void {}
}
