export class CityWarLogic {
  static cityState = 0;

  static receiveLogin(): void {}

  static clearData(): void {}

  static cityWarEnter(_cityId: number): void {}

  static PLAY_SPEED = 1;
  static cityWarData: { cityId: number; end: boolean } | null = null;
}
