import { Directive } from '@angular/core';

/** Marque les boutons d'or dans les écrans ; leurs teintes viennent de leur couleur. */
@Directive({ selector: '[wHaloOr]' })
export class HaloOr {}
