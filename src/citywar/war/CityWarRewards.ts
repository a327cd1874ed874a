import { splitList } from '../../core/splitList';
import { flyRewardsFrom } from '../../ui/widgets/flyRewards';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { showCrusadeRewards } from '../../legion/crusade/crusadeRewards';
import { CrusadeReward, LegionData } from '../../legion/LegionData';
import { CityLogic } from '../../worldmap/CityLogic';
import { CityWarLogic } from '../CityWarLogic';
import { isCrusade } from './crusadeWar';
import type { CityWarDialog } from './CityWarDialog';
import type { UiOf } from '../../engine/ui/UiComponent';

const MS_BETWEEN_FLIGHTS = 50;

/** Rewards in the war scene: the chest with the player's own reward, and the list of a crusade's rewards. */
export class CityWarRewards {
  constructor(
    private readonly scene: Pick<CityWarDialog, 'cityId' | 'cityData'>,
    private readonly ui: UiOf<'CityWar/CityWarScene.com_ui'>,
  ) {
    ui.getChild('com_box').onClick(this, this.openBox);
  }

  /** Shows the rewards for which players fight here. */
  refresh(): void {
    this.refreshBoxDis();
    const { cityId } = this.scene;
    const isCrusadeNow = isCrusade(CityWarLogic.cityWarData!);
    const crusadeRewards = this.ui.getChild('com_crusaderewards');
    crusadeRewards.visible = isCrusadeNow;
    if (isCrusadeNow)
      showCrusadeRewards(crusadeRewards.getChild('lst_rewards2'), crusadeRewards.getChild('lst_rewards1'), cityId);
  }

  /** Shows a chest if there is a reward for the defence against an NPC army, or for a crusade of the player's legion. */
  private refreshBoxDis(): void {
    const war = CityWarLogic.cityWarData!;
    const { cityData: city } = this.scene;
    const isTutorialWar = !!war.guideState;
    // The tutorial's simulated war has its own reward.
    if (!isTutorialWar) {
      const npcArmy = city && TemplateReader.getTemplateById(TemplateReader.CITYATKNPC, city.m_nAtkNpcId);
      war.atkNpcId = npcArmy?.id ?? 0;
      war.atkReward = npcArmy?.reward ?? '';
    }
    const hasNpcReward = !!war.atkReward;
    this.ui.getChild('com_box').visible = hasNpcReward || this.canClaimCrusade;
  }

  /** Whether the player can claim his reward for a city that his legion has freed in a crusade. */
  private get canClaimCrusade(): boolean {
    if (!isCrusade(CityWarLogic.cityWarData!)) return false;
    return LegionData.getTfAwardState(this.scene.cityData) === CrusadeReward.CLAIMABLE;
  }

  /** Claims the reward of a crusade, or shows the reward for defending the city against an NPC army. */
  private openBox(): void {
    const { cityId } = this.scene;
    const { atkReward: reward } = CityWarLogic.cityWarData!;
    const isLegionsFirstTime = !LegionData.inst.m_mapTFFirstCityID[cityId];
    // The reply raises `CITY_UPDATE` with the rewards, and the scene calls `boxFlayAni`.
    if (this.canClaimCrusade) CityLogic.sendGetCityResetAward(cityId, isLegionsFirstTime);
    else openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward, BoxCom: this.ui.getChild('com_box') });
  }

  /** Animates the claimed rewards, which fly to the button where the player finds them. */
  boxFlayAni(rewards: string): void {
    const middle = { x: stage.width / 2, y: stage.height / 2 };
    flyRewardsFrom(middle, splitList(rewards), MS_BETWEEN_FLIGHTS);
  }
}
