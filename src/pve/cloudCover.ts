import { Callback } from '../engine/Callback';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';

/** Covers a screen with clouds, calls `change` behind them, and removes them. */
export function playClound(screen: UiComponent, change: () => void = () => {}): void {
  const clouds = UiPackage.createComponent('SceneSwitch/Com_SceneSwitch2');
  // Without the UI package of the clouds, the screen changes at once.
  if (!clouds) {
    change();
    return;
  }
  clouds.setSize(screen.width, screen.height);
  clouds.touchable = false;
  screen.addChild(clouds);
  clouds.getTransition('fadeIn').play(
    Callback.of(null, () => {
      change();
      clouds.getTransition('fadeOut').play(Callback.of(null, () => clouds.dispose()));
    }),
  );
}
