export class GuideLogic {
  static isShowRedPoint = false;
}
