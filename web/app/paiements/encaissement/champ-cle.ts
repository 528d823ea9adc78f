import { Directive, booleanAttribute, input } from '@angular/core';

/** Ce qui s'écrit ici ne se lit pas, et n'est pas un mot de passe que le navigateur doit retenir. */
@Directive({
  selector: 'input[wCle]',
  host: {
    type: 'text',
    autocomplete: 'off',
    autocorrect: 'off',
    autocapitalize: 'none',
    spellcheck: 'false',
    'data-1p-ignore': '',
    'data-bwignore': '',
    'data-lpignore': 'true',
    'data-form-type': 'other',
    '[class.w-secret]': '!montree()',
  },
})
export class ChampCle {
  readonly montree = input(false, { transform: booleanAttribute });
}
