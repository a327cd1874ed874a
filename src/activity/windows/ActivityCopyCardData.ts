import { ComPublicData } from '../../core/ComPublicData';

interface SeenHero {
  defId: number;
  lv?: number;
}

/** Heroes of another player that can be copied: the whole list, or a single one. */
export class ActivityCopyCardData extends ComPublicData {
  type = 0;
  uid = 0;
  heroinfos: readonly SeenHero[] = [];
  herosingleData: SeenHero | null = null;
}
