export class PictureBookLogic {
  static getOutBool(): boolean {
    return false;
  }
}
