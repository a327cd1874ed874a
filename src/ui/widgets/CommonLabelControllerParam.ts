import type { Callback } from '../../engine/Callback';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { TransitionName } from '../../engine/ui/UiShapes';

export interface FloatLine {
  des: string;
  /** Look of the line: 0 for a gain, 1 for a loss, 2 for an ordinary text, 3 for a special one. */
  moveType: number;
  /** Id of the attribute. Lines are sorted by it. */
  propertyID?: number;
  fontSize?: number;
}

/** Content of a floating label. Which fields are used depends on `strConName`. */
export interface LabelContent {
  itemURL?: string;
  itemValue?: string;
  rate?: number;
  aryItem?: FloatLine[];
  currentNumber?: number;
  targetNumber?: number;
  /** One reward: kind, id and count joined by ":". */
  iconStr?: string;
}

/** A short label that floats over the screen. */
export class CommonLabelControllerParam {
  strConName: 'Com_power' | 'com_iconratelabel' | 'com_iconlabel' | 'Com_FloatText' | 'RMapItemStr' | '' = '';
  /** Name of the transition that moves the label. */
  strTxName: TransitionName<'Common/label_controller'> = 'up';
  /** For the power counter: name of the transition that plays before the number changes. */
  strConTxName: TransitionName<'Common/Com_power'> = 'ani_style1';
  x = 0;
  y = 0;
  parent: UiComponent | null = null;
  scaleX = 1;
  scaleY = 1;
  /**
   * Whether `x` and `y` are the middle of the label, not its upper left corner. Only `com_iconratelabel` reads this.
   */
  isCentred = false;
  /** Runs once after the label has disappeared. */
  complete: Callback | null = null;
  mapParam: LabelContent = {};
}
