import type { Callback } from '../../engine/Callback';
import type { UiComponent } from '../../engine/ui/UiComponent';

export interface FloatLine {
  des: string;
  /** 0 a gain, 1 a loss, 2 ordinary, 3 a special one. */
  moveType: number;
  /** Lines stand in the order of their attributes. */
  propertyID?: number;
  fontSize?: number;
}

/** What a floating label shows, by its kind. */
interface LabelContent {
  itemURL?: string;
  itemValue?: string;
  rate?: number;
  aryItem?: FloatLine[];
  currentNumber?: number;
  targetNumber?: number;
  /** One reward: kind, id and count. */
  iconStr?: string;
}

/** A short label that floats over the screen. */
export class CommonLabelControllerParam {
  strConName: 'Com_power' | 'com_iconratelabel' | 'com_iconlabel' | 'Com_FloatText' | 'RMapItemStr' | '' = '';
  /** The movement of the label. */
  strTxName = '';
  /** Of the power counter: how it opens before the number rolls. */
  strConTxName = '';
  x = 0;
  y = 0;
  parent: UiComponent | null = null;
  scaleX = 1;
  scaleY = 1;
  /** Run once when the label is gone. */
  complete: Callback | null = null;
  mapParam: LabelContent = {};
}
