import { QF_Window } from './QF_Window';

/** The loading sign shown while a panel's UI packages load. */
export class ComOnloading extends QF_Window<'Common/Com_LoadingCircle'> {
  constructor() {
    super('Common/Com_LoadingCircle', { maskAlpha: 0 });
    this.IsShowMask = false;
    this.touchable = false;
  }

  override onDisplay(): boolean {
    this.view.getTransition('ani').repeat();
    return super.onDisplay(null);
  }

  override onHide(): void {
    this.view.getTransition('ani').stop();
    super.onHide();
  }
}
