import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { ManageBasis } from '../../../core/ManageBasis';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { Requests } from '../../../core/Requests';
import { timer } from '../../../engine/Timers';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { PlayerLogic } from '../../../player/PlayerLogic';
import { Proto } from '../../../proto/Proto';
import { TextPrompt } from '../../../ui/widgets/TextPrompt';
import { HeroData } from '../../heroes/HeroData';
import { CampData } from '../../troops/CampData';
import type { ShownUnit } from './unitList';

const POWER_DELAY_MS = 100;
const POWER_PLACEHOLDER = '2,222';

/**
 * Shows how much power and which attributes the shown hero or troop type has gained. `storeValues` keeps the values of
 * a unit that has just been selected. When its data has changed, `power` and `getXiLianTips` show the differences.
 */
export class UnitGains {
  /** Power of the shown unit before the next change. */
  templateHeroStrength = 0;
  /** Attributes of the shown troop type before the next change. */
  lastProp: Record<string, number> = {};

  constructor(
    private readonly powerLabel: UiOf<'Hero3/HeroUI.com_power'>,
    private readonly window: ShownUnit,
  ) {}

  listen(): void {
    GameEventManager.on(GameEventType.HERO_TALENT_POWER, this, this.talentPower);
    GameEventManager.on(GameEventType.CAMP_REFRESH_PROP, this, this.getLastAttribute);
  }

  /** Gains that have not appeared yet belong to the window, so they are dropped when it closes. */
  stopListening(): void {
    GameEventManager.offAllCaller(this);
    timer.clearAll(this);
  }

  storeValues(): void {
    this.templateHeroStrength = this.window.ownedUnit?.power ?? 0;
    this.getLastAttribute();
  }

  getLastAttribute(): void {
    const { troop } = this.window;
    if (troop) this.lastProp = { ...CampData.inst.getAttribute(troop) };
  }

  /** Shows the power of the unit. If it has risen, an animation shows the gain. */
  power(): void {
    const unit = this.window.ownedUnit;
    if (!unit) return;
    const { power: powerNow } = unit;
    const powerText = powerNow ? ComFunConfig.frameValue2(powerNow) : POWER_PLACEHOLDER;
    this.powerLabel.getChild('text_power').text = powerText;
    // `talentPower` shows the gain of new talents when all of them have lit up.
    const isGainShownLater = Requests.isOpen(Proto.API.ProtoHero_HeroActivateTalentReq, unit.uid);
    if (!powerNow || isGainShownLater) return;
    const { templateHeroStrength: previousPower } = this;
    this.templateHeroStrength = powerNow;
    const hasRisen = previousPower > 0 && powerNow > previousPower;
    if (!hasRisen) return;

    // For the player's five strongest heroes, the gain of his whole team appears instead (`PowerUpDataShow`), except
    // after a rebirth.
    const isReborn = HeroData.rebirthUID === unit.uid;
    if (!isReborn && HeroData.isBestFive2(unit.id)) return;
    timer.once(POWER_DELAY_MS, this, PlayerLogic.HeroPowerUpDataShow, [previousPower, powerNow]);
    if (isReborn) HeroData.rebirthUID = 0;
  }

  /** Called when new talents begin to light up, which takes `delay` milliseconds. Then shows the gain in power. */
  private talentPower(delay: number): void {
    const unit = this.window.ownedUnit;
    const { templateHeroStrength: previousPower } = this;
    const powerNow = unit?.power ?? 0;
    // `power` shows a gain only if the stored power was lower.
    this.templateHeroStrength = powerNow;
    this.power();
    const hasChanged = powerNow > 0 && powerNow !== previousPower;
    // The gain of the whole team appears instead if the unit is one of the player's five strongest heroes.
    const showsGain = !!unit && hasChanged && !HeroData.isBestFive2(unit.id);
    if (showsGain) timer.once(delay, this, PlayerLogic.HeroPowerUpDataShow, [previousPower, powerNow]);
  }

  /** Shows the changed attributes of a troop type as floating texts. */
  getXiLianTips(): void {
    const { troop } = this.window;
    if (!troop || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.HERO_HEROTRAINING_UPDATE)) return;
    TextPrompt.HideAll();
    HeroData.getAttributeTips(CampData.inst.getAttribute(troop), this.lastProp);
    this.getLastAttribute();
  }
}
