import { ComPublicData } from '../../core/ComPublicData';

/** Record for the details of a piece of equipment: a piece with a unique id, or only the item. */
export class EquipDetailData extends ComPublicData {
  itemID = 0;
  uid = 0;
  /** True if the piece belongs to another player or is shown outside the player's bag. */
  isShare: boolean | undefined = undefined;
  isWear = 0;
  intensify: number | undefined = undefined;
  randProp: { prop: string; isMax?: boolean | number }[] = [];
  /** Whether to show possible random attributes with their highest values. */
  bRand = false;
  /** Place of the suit from which the details were opened. */
  pos: number | undefined = undefined;

  /** Called before each use, because the record is used again. */
  override reset(): void {
    super.reset();
    this.itemID = 0;
    this.uid = 0;
    this.isShare = undefined;
    this.isWear = 0;
    this.intensify = undefined;
    this.randProp = [];
    this.bRand = false;
    this.pos = undefined;
  }
}

/** Pages of the controller `c_num`: the tab of a suit shows how many pieces are worn, or when the suit opens. */
export enum SuitTab {
  PIECES,
  LOCKED = 2,
}

export class BagIntensifyData extends ComPublicData {
  suitId = 1;
}

export class BagResonancePropData extends ComPublicData {
  suitId = 1;
  oldlv = 0;
}

export class BagResonanceSuccessData extends ComPublicData {
  suitId = 1;
  /** The new resonance level of the suit. */
  Rsonlv = 0;
}

/** A piece of equipment of the player or of another one, or an item that the player may get. */
export type ShownPiece = Partial<EquipDetailData> & Pick<EquipDetailData, 'itemID'>;
