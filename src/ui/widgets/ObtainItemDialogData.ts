import { ComPublicData } from '../../core/ComPublicData';

/** A piece of equipment as the server grants it. */
export interface GrantedEquip {
  itemId: number;
  equipUid: number;
  propStr: string;
}

export interface RandomProp {
  prop: string;
  isMax?: number | boolean;
}

/** What was won, for the reward screen. */
export class ObtainItemDialogData extends ComPublicData {
  /** Reward entries; a fourth field of 1 marks a hero or troop type that the player had already. */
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
  /** 1 after a chest or a mission of the main line. */
  openType = 0;
}
