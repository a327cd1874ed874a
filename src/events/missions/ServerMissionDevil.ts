import { explain } from '../../core/explain';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { CityReset } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityLogic } from '../../worldmap/CityLogic';
import { CAPITAL } from '../../worldmap/cityRules';
import { canGoToCity, showCity } from '../../worldmap/goToCity';
import { WMapCitySelectData } from '../../worldmap/WMapCitySelectData';
import { byClaim, Claim, claimOf } from './freedCities';

const HELP_TEXT = 9900182;
const NAME_TEXT = 108445;
const ICONS = ['lod_city1', 'lod_city2', 'lod_city3', 'lod_city4'] as const;

/**
 * Page of the server missions after a reset of the world (legions lose their cities): all cities, the players who have
 * freed them, and the rewards.
 */
export class ServerMissionDevil extends Page<'Rise/Rise_Devil'> {
  private cities: number[] = [];

  constructor() {
    super('Rise/Rise_Devil');
    const list = this.view.getChild('lst_cityrewards');
    list.setVirtual();
    list.setRenderer(this, this.drawCity);
    const help = this.view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    CityLogic.sendCityWarGetDefNpcNum();
    this.refresh();
    for (const event of [GameEventType.CITY_UPDATE, GameEventType.CITY_DEF_NUM_UPDATE])
      GameEventManager.on(event, this, this.refresh);
    return true;
  }

  private claimState(id: number): Claim {
    const city = CityData.inst.getCityInfo(id);
    return city ? claimOf(city.m_rest, CharData.playerUid, LegionData.inst.m_nID) : Claim.OCCUPIED;
  }

  /** Lists the cities, those with a reward for the player first. */
  private refresh(): void {
    const claimState = (id: number) => this.claimState(id);
    // A capital that has been freed is listed too, because there is a reward for it. All other capitals are left out.
    const capitals = TemplateReader.getTemplateArray(TemplateReader.CITY).filter(
      ({ id, cityType }) => cityType === CAPITAL && claimState(id) !== Claim.OCCUPIED,
    );
    this.cities = [...CityData.takeable, ...capitals].map(({ id }) => id).sort(byClaim(claimState));
    this.view.getChild('lst_cityrewards').numItems = this.cities.length;
  }

  /** Shows a city with its remaining defenders, or with the player who has freed it, and the reward for that. */
  private drawCity(index: number, item: UiOf<'Rise/Rise_Devil.lst_cityrewards_item'>): void {
    const id = this.cities[index];
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, id)!;
    const city = CityData.inst.getCityInfo(id);
    const claimState = this.claimState(id);
    const isFree = claimState !== Claim.OCCUPIED;

    item.name = `city_${id}`;
    item.setPage('c_state', isFree);
    item.setPage('c_btn', claimState);

    // Each grade of cities has a picture holder of its own. Capitals share the last one.
    const holderOfGrade = Math.min(row.cityType, ICONS.length) - 1;
    ICONS.forEach((icon, i) => {
      item.getChild(icon).url = i === holderOfGrade ? ResConfig.getCityIcon(row.cid, row.cityType) : '';
    });
    item.getChild('text_name').title = TemplateReader.getLanguageById2(NAME_TEXT, row.name);

    const defenders = item.getChild('bar_team');
    defenders.max = row.defNum;
    defenders.value = isFree ? 0 : (city?.m_defNum ?? row.defNum);
    fillRewards(item.getChild('lst_rewards'), row.rewards_first);
    if (isFree && city?.m_rest) showLiberator(city.m_rest, item);

    const goButton = item.getChild('btn_jump');
    const claimButton = item.getChild('btn_add');
    for (const button of [goButton, claimButton]) button.offAll(this);
    goButton.onClick(this, () => goToWar(id));
    claimButton.onClick(this, () => CityLogic.sendGetCityResetAward(id));
    claimButton.showRedPoint(true);
  }
}

/** Shows the player who has beaten the last defenders of a city, with the short name of his legion. */
function showLiberator(freed: CityReset, item: UiOf<'Rise/Rise_Devil.lst_cityrewards_item'>): void {
  PlayerHeadFrameLogic.showHeadOf(item.getChild('com_slot_player'), freed.strKillPlayerHeadInfo);
  const legion = LegionData.getLegionSimpleInfo(freed.nKillFactionUid);
  item.getChild('text_playername').text = LegionLogic.formatLegionFlagName(
    freed.strKillPlayerName,
    legion?.strIconName ?? '',
  );
}

/** Shows a city on the world map, where its button for the war is pointed out, if the player can go there. */
function goToWar(city: number): void {
  if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.MAP_CITY_FIGHTING) || !canGoToCity(city)) return;
  WMapCitySelectData.WMapComFlash = 'btn_war';
  showCity(city);
}
