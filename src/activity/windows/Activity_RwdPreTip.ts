import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { QF_Window } from '../../ui/framework/QF_Window';
import { fillRewards } from '../../ui/widgets/rewardStrip';

interface Preview {
  rwds: string[];
  tip1?: string;
  tip2?: string;
}

function read(text: unknown): Preview {
  try {
    return { rwds: [], ...(JSON.parse(String(text)) as Partial<Preview>) };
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

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { rwds, tip1, tip2 } = read(record?.param);
    const { view } = this;
    fillRewards(view.getChild('list_item'), rwds.join(','));
    if (tip1) view.getChild('n2').text = tip1;
    if (tip2) view.getChild('n3').text = tip2;
    this.showTarget(Number(rwds[0]?.split(':')[1]));
    return true;
  }

  private showTarget(itemId: number): void {
    const item = itemRow(itemId);
    const id = Number(item?.data) || 0;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const target = hero ?? TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    const card = this.view.getChild('com_hero');
    card.visible = !!target;
    card.offAll(this);
    if (!target) return;
    card.getChild('text_name').text = target.name;
    card.getChild('load_hero').url = hero ? ResConfig.getHeroPicUrl(id, 'a') : ResConfig.getArmyPicUrl(id, 'b');
    ComFunConfig.getzZICON(card.getChild('lod_quilty'), item!.quality);
    card.onClick(this, () => {
      if (hero) openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true });
      else openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
    });
  }
}
