import { ComPublicData } from '../../core/ComPublicData';

/**
 * Parameters of `ObtainDoubleItem_Dialog`: the claimed rewards (`item`), and the paid ones that are for sale
 * (`Showitem`). `type` is the diligence track, `tab` its stage.
 */
export class ObtainDoubleItem_DialogData extends ComPublicData {
  item: readonly string[] = [];
  Showitem: readonly string[] = [];
  type = 0;
}
