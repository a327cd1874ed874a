import { stage } from '../engine/Stage';
import { root } from '../engine/ui/UiRoot';
import { UiText } from '../engine/ui/UiText';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';

/** Said without tables and packages: they are what is missing. A press starts the game anew. */
export function showStartFailure(): void {
  const text = new UiText();
  text.name = 'start_failure';
  text.autoSize = 'none';
  text.setSize(stage.width, stage.height);
  text.align = 'center';
  text.valign = 'middle';
  text.fontSize = 28;
  text.text = 'The game could not be loaded.\nPress here to try again.';
  text.onClick(QF_SdkProcess.inst, QF_SdkProcess.inst.RestartUpdate);
  root.addChild(text);
  QF_SdkProcess.inst.HideSplash();
}
