import { ComPublicData } from '../../core/ComPublicData';

/** A piece of equipment in the form in which the server sends it. */
export interface GrantedEquip {
  itemId: number;
  equipUid: number;
  propStr: string;
}

export interface RandomProp {
  prop: string;
  isMax?: number | boolean;
}

/** Rewards for the reward window. */
export class ObtainItemDialogData extends ComPublicData {
  /** Reward entries. A fourth field of 1 marks a hero or troop type that the player already had. */
  item: string[] = [];
  aryEquip: GrantedEquip[] = [];
  gift: string[] | null = null;
  cState = 0;
  cResult = 0;
  title = '';
  isAddPer = false;
  Equipid = 0;
  EquipUid = 0;
  randProp: RandomProp[] = [];
  /**
   * 1 for rewards of a chest or of the main missions: closing the window sends `COMMON_BOXANIMATION_OBTAINITEM_ONHIDE`.
   */
  openType = 0;
}
