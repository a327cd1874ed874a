/*
 * Fills a list with the attributes of the record, or with an empty set if there is none, and only
 * then fits the page, so that the fit sees the filled list.
 */
import { fitTo } from './fitTo';
import { Page } from '../../../ui/framework/Page';
import { showAttributes } from './attributeList';
import type { HeroDetailInfos } from './detailRecords';

/** Page that lists all attributes of a hero. */
export class HeroDetailPropSimple extends Page<'Hero3/com_prop_new'> {
  constructor() {
    super('Hero3/com_prop_new');
    this.name = 'com_prop';
  }

  override onDisplay(record: HeroDetailInfos | null = null): boolean {
    const list = this.view.getChild('lst_prop');
    showAttributes(list, record?.addInfo.attributes ?? {});
    fitTo(this, list);
    return true;
  }
}
