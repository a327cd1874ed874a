import { ComPublicData } from '../../core/ComPublicData';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';

export type SuitRow = RowOf<typeof TemplateReader.EQUIPSUIT>;

export class SmithyDlgData extends ComPublicData {
  /** `sid` is the set to show, `ruleId` the forging rule to open at once. */
  sid = 0;
  ruleId = 0;
  quality: number | undefined = undefined;

  override reset(): void {
    super.reset();
    this.sid = 0;
    this.ruleId = 0;
    this.quality = undefined;
  }
}

export class SmithyForgeData extends ComPublicData {
  PartID = 0;
  /** The piece that is shown for the forging rule `PartID`. By default, the best one. */
  EquipID: number | undefined = undefined;
  /** The quality that the new piece must exceed. If it is missing, any quality is allowed. */
  quality: number | undefined = undefined;
  suitId = 0;
  wear = false;

  override reset(): void {
    super.reset();
    this.PartID = 0;
    this.EquipID = undefined;
    this.quality = undefined;
    this.suitId = 0;
    this.wear = false;
  }
}

export class SmithyGetMaterialData extends ComPublicData {
  /** 0 sells the boxes that contain one material, 1 sells all boxes of a set. */
  type = 0;
  itemID = 0;
  needNum = 0;
  suitId = 0;

  override reset(): void {
    super.reset();
    this.type = 0;
    this.itemID = 0;
    this.needNum = 0;
    this.suitId = 0;
  }
}

export class SmithyMergeMaterialData extends ComPublicData {
  itemID = 0;
}

export class SmithySuitPropData extends ComPublicData {
  suitInfo: SuitRow | undefined = undefined;
  quality: number | undefined = undefined;

  override reset(): void {
    super.reset();
    this.suitInfo = undefined;
    this.quality = undefined;
  }
}

export class SmithyRandPropData extends ComPublicData {
  itemId = 0;
}
