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

  private claim(id: number): Claim {
    const city = CityData.inst.getCityInfo(id);
    return city ? claimOf(city.m_rest, CharData.playerUid, LegionData.inst.m_nID) : Claim.OCCUPIED;
  }

  private refresh(): void {
    const claim = (id: number) => this.claim(id);
    // A capital that has been freed is listed too, because there is a reward for it. All other capitals are left out.
    const capitals = TemplateReader.getTemplateArray(TemplateReader.CITY).filter(
      ({ id, cityType }) => cityType === CAPITAL && claim(id) !== Claim.OCCUPIED,
    );
    this.cities = [...CityData.takeable, ...capitals].map(({ id }) => id).sort(byClaim(claim));
    this.view.getChild('lst_cityrewards').numItems = this.cities.length;
  }

  private drawCity(index: number, item: UiOf<'Rise/Rise_Devil.lst_cityrewards_item'>): void {
    const id = this.cities[index];
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, id)!;
    const city = CityData.inst.getCityInfo(id);
    const claim = this.claim(id);
    const isFree = claim !== Claim.OCCUPIED;
    item.name = `city_${id}`;
    item.setPage('c_state', isFree);
    item.setPage('c_btn', claim);
    ICONS.forEach((icon, i) => {
      item.getChild(icon).url =
        i + 1 === Math.min(row.cityType, ICONS.length) ? ResConfig.getCityIcon(row.cid, row.cityType) : '';
    });
    item.getChild('text_name').title = TemplateReader.getLanguageById2(NAME_TEXT, row.name);
    const team = item.getChild('bar_team');
    team.max = row.defNum;
    team.value = isFree ? 0 : (city?.m_defNum ?? row.defNum);
    fillRewards(item.getChild('lst_rewards'), row.rewards_first);
    const freed = city?.m_rest;
    if (isFree && freed) {
      PlayerHeadFrameLogic.showHeadOf(item.getChild('com_slot_player'), freed.strKillPlayerHeadInfo);
      const legion = LegionData.getLegionSimpleInfo(freed.nKillFactionUid);
      item.getChild('text_playername').text = LegionLogic.formatLegionFlagName(
        freed.strKillPlayerName,
        legion?.strIconName ?? '',
      );
    }
    const go = item.getChild('btn_jump');
    const take = item.getChild('btn_add');
    for (const button of [go, take]) button.offAll(this);
    go.onClick(this, () => goToWar(id));
    take.onClick(this, () => CityLogic.sendGetCityResetAward(id));
    take.showRedPoint(true);
  }
}

function goToWar(city: number): void {
  if (!FunctionManage.inst.IsOpenAndPrompt(FunctionManageIdx.MAP_CITY_FIGHTING) || !canGoToCity(city)) return;
  WMapCitySelectData.WMapComFlash = 'btn_war';
  showCity(city);
}
