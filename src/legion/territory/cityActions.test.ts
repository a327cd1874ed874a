/*
 * Runs `sendArmies` on one fortress under varying owner, state and attacker, for a player whose
 * post lacks the right to declare war.
 */
import { expect, it, vi } from 'vitest';
import { TemplateReader } from '../../core/TemplateReader';
import '../../player/testing/player';
import { startPanels } from '../../ui/framework/testing/panels';
import { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState } from '../../worldmap/cityRules';
import { LegionData } from '../LegionData';
import { sendArmies } from './cityActions';

it('lets members without the right to declare war defend their fortresses and join declared wars', () => {
  startPanels();
  const FORTRESS = 5;
  const OWN = 7;
  const OTHERS = 8;
  Object.assign(LegionData.inst, { m_nID: OWN });
  vi.spyOn(LegionData.inst, 'factionJudge').mockReturnValue(false);
  // Without this, `warnOfLimits` could open a question first, and `sent` would wait for the
  // player's answer.
  vi.spyOn(CityData.inst, 'isDominate').mockReturnValue(true);
  const maySend = (m_nLegionID: number, m_nState = CityState.PEACE, attacker = 0) => {
    const m_temCity = TemplateReader.getTemplateById(TemplateReader.CITY, FORTRESS);
    const state = { m_nCityID: FORTRESS, m_temCity, m_nLegionID, m_nState, m_strAtkName: String(attacker) };
    const sent = vi.fn();
    sendArmies(Object.assign(new CityCellData(), state), sent);
    // `sendArmies` calls its second argument only after opening the barracks, so a call means that
    // no rule stopped the troops.
    return sent.mock.calls.length > 0;
  };
  expect(maySend(OWN)).toBe(true);
  expect(maySend(OWN, CityState.FOUGHT_FOR, OTHERS)).toBe(true);
  expect(maySend(OTHERS, CityState.FOUGHT_FOR, OWN)).toBe(true);
  // Stopped by `needsRightToAttack`: another legion's fortress, at peace.
  expect(maySend(OTHERS)).toBe(false);
  // Stopped earlier, by `awaitsDeclaration`, whatever the player's rights.
  expect(maySend(0), 'a fortress without owner on which no war has been declared').toBe(false);
});
