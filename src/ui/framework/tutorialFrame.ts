import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import { centreOf } from './centreOf';
import type { FrameHolder } from './ComponentBasis';
import { ResourcesManager } from './ResourcesManager';

const FRAME_MARGIN = 30;

/**
 * Shows the player which control to tap: shrinks a frame from the edges of the stage onto the control `target`. The
 * player cannot tap anything until the frame has arrived. `holder` is the content of the control's panel.
 */
export function frameControl(
  target: UiObject | null,
  holder: (UiComponent & FrameHolder) | null,
  duration: number,
): void {
  // Pictures and texts cannot have children, so their parent contains the frame.
  const frameParent = target instanceof UiComponent ? target : target?.parent;
  if (!target || !frameParent || !holder) return;
  if (!UiPackage.get('Guide')) {
    // The apps do not preload the frame's UI package, so load it and then try again.
    const retry = () => UiPackage.get('Guide') && holder.onStage && frameControl(target, holder, duration);
    ResourcesManager.inst.AddPackage(['Guide'], Callback.of(null, retry));
    return;
  }

  // At first, the frame is as large as the stage.
  const frame = UiPackage.create('Guide', 'frame');
  if (!frame) return;
  const stageCentre = frameParent.stageToLocal(stage.width / 2, stage.height / 2);
  frame.name = 'frameAniByGuide';
  frame.setPivot(0.5, 0.5, true);
  frame.setXY(stageCentre.x, stageCentre.y);
  frame.setSize(stage.width + FRAME_MARGIN, stage.height + FRAME_MARGIN);
  frameParent.addChild(frame);
  blockTaps(holder, duration);
  const earlierFrame = holder.ObjtargetCom;
  earlierFrame?.dispose();
  holder.ObjtargetCom = frame;

  const { x, y } = centreOf(target);
  const end = {
    ...frame.parent!.stageToLocal(x, y),
    width: target.width + FRAME_MARGIN,
    height: target.height + FRAME_MARGIN,
  };
  // From then on, `QF_Dialog` keeps the frame at the control if the stage is resized.
  const markCompleted = () => void Object.assign(frame, { TweenCompleted: true });
  Tween.to(frame, end, duration, Ease.linear, Callback.of(null, markCompleted));
}

/**
 * Covers a panel with an invisible component for `duration` milliseconds. The component's own timer removes it, also if
 * the panel closes meanwhile.
 */
function blockTaps(panelContent: UiComponent, duration: number): void {
  const mask = UiPackage.create('Common', 'DialogMask');
  if (!mask) return;
  mask.alpha = 0;
  mask.setSize(stage.width, stage.height);
  panelContent.addChild(mask);
  timer.once(duration, mask, mask.dispose);
}
