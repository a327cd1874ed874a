import { ComPublicData } from '../../core/ComPublicData';

interface PropLine {
  /** Key of an attribute. */
  name: string;
  /** Kind of the value, "" for a plain number. */
  type?: string;
  base: number;
  Per?: number;
}

export class ComPropPreviewParamn extends ComPublicData {
  aryProp: PropLine[] = [];
}
