import type { SettingId } from './settings';
import { TemplateReader } from './TemplateReader';

/** 0 for an empty setting. */
export const numberSetting = (id: SettingId): number => Number(TemplateReader.getGameConfig(id));
