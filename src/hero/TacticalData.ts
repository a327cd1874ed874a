/**
 * Answers false for whatever tab number it is given.
 */
export class TacticalData {
  static isShowRedP(_tab: number): boolean {
    return false;
  }
}
