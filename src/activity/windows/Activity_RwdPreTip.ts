import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';

/** What the window shows: possible rewards, and two texts that replace those of the window. */
interface Preview {
  rwds: string[];
  tip1?: string;
  tip2?: string;
}

/** Reads a preview from JSON. Without valid JSON, there are no rewards to show. */
function parsePreview(json: unknown): Preview {
  try {
    return { rwds: [], ...(JSON.parse(String(json)) as Partial<Preview>) };
  } catch {
    return { rwds: [] };
  }
}

/**
 * Shows the possible contents of a box. If the first item belongs to a hero or a troop type, shows that hero or troop
 * type too.
 */
export class Activity_RwdPreTip extends QF_Window<'Activity/Com_reward'> {
  constructor() {
    super('Activity/Com_reward');
  }

  /** Shows the possible contents of a box. The caller sends them as JSON in `record.param`. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { rwds: possibleRewards, tip1, tip2 } = parsePreview(record?.param);
    const { view } = this;
    fillRewards(view.getChild('list_item'), possibleRewards.join(','));
    if (tip1) view.getChild('n2').text = tip1;
    if (tip2) view.getChild('n3').text = tip2;
    const firstItem = Number(possibleRewards[0]?.split(':')[1]);
    this.showHeroOrTroopOf(firstItem);
    return true;
  }

  /** Shows the hero or troop type that an item belongs to, for example the hero of his souls. A tap describes it. */
  private showHeroOrTroopOf(itemId: number): void {
    const item = itemRow(itemId);
    const id = Number(item?.data) || 0;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const heroOrTroop = hero ?? TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    const card = this.view.getChild('com_hero');
    card.visible = !!heroOrTroop;
    card.offAll(this);
    if (!heroOrTroop) return;
    card.getChild('text_name').text = heroOrTroop.name;
    card.getChild('load_hero').url = hero ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
    ComFunConfig.getzZICON(card.getChild('lod_quilty'), item!.quality);
    card.onClick(this, () => {
      if (hero) openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true });
      else openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
    });
  }
}
