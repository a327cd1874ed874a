import { ComPublicData } from '../../core/ComPublicData';

interface SeenHero {
  defId: number;
  lv?: number;
}

/** Whose heroes can be copied: several of them, or one. */
export class ActivityCopyCardData extends ComPublicData {
  type = 0;
  uid = 0;
  heroinfos: readonly SeenHero[] = [];
  herosingleData: SeenHero | null = null;
}
