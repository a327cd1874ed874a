// Pages and popups of the hero and troop window. A page is one line, as
// heroPages.set(FunctionManageIdx.HERO_LV, (host) => new HeroInfoUI_UP(host));
