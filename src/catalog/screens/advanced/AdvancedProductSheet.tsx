import { type ReactNode, useState } from "react";
import type { PinSessionProvider } from "#src/store/rules/sessions.ts";
import { Notice } from "#src/ui/display/Notice.tsx";
import { Muted } from "#src/ui/display/Text.tsx";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromLabels } from "#src/ui/fields/options.ts";
import { Stack } from "#src/ui/layout/Stack.tsx";
import { AdaptiveSheet } from "#src/ui/overlays/AdaptiveSheet.tsx";
import type { AdminCatalogProduct, AdminCatalogProductDetail } from "../../rules/catalogRecords.ts";
import styles from "./AdvancedProductSheet.module.css";
import { AllergensSection } from "./AllergensSection.tsx";
import { CombosSection } from "./CombosSection.tsx";
import { ImageSection } from "./ImageSection.tsx";
import { IngredientsSection } from "./IngredientsSection.tsx";
import { ModifiersSection } from "./ModifiersSection.tsx";
import { type InventoryArticles, useInventoryArticles } from "./useInventoryArticles.ts";
import { useProductConfiguration } from "./useProductConfiguration.ts";

const SECTIONS = optionsFromLabels({
  media: "Imagen",
  ingredients: "Ingredientes",
  allergens: "Alergenos",
  modifiers: "Modificadores",
  combos: "Combos",
});

type SectionId = (typeof SECTIONS)[number]["value"];

interface HostProps {
  /** What the host has loaded of the menu. */
  catalogProducts: readonly AdminCatalogProduct[];
  requestPinSession: PinSessionProvider;
  onClose(): unknown;
  /** After every successful change. */
  onUpdated(): unknown;
}

interface AdvancedProductSheetProps extends HostProps {
  visible: boolean;
  product: AdminCatalogProduct | null;
}

/** Keep it mounted: the chosen section and the inventory outlast an opening, and nothing else does. */
export function AdvancedProductSheet({ visible, product, ...host }: AdvancedProductSheetProps) {
  const [section, showSection] = useState<SectionId>("media");
  const articles = useInventoryArticles(host.requestPinSession);
  if (!visible || !product) return null;
  return <OpenSheet key={product.id} {...host} {...{ product, section, showSection, articles }} />;
}

interface OpenSheetProps extends HostProps {
  product: AdminCatalogProduct;
  section: SectionId;
  showSection(section: SectionId): void;
  articles: InventoryArticles;
}

function OpenSheet(props: OpenSheetProps) {
  const { product, section, requestPinSession } = props;
  const configuration = useProductConfiguration(product.id, { requestPinSession }, props.onUpdated);
  const { detail, loading, revision } = configuration;

  function sectionsOf(detail: AdminCatalogProductDetail): Record<SectionId, ReactNode> {
    const shared = { configuration, detail };
    return {
      media: <ImageSection key={revision} {...shared} />,
      ingredients: <IngredientsSection key={revision} {...shared} articles={props.articles} />,
      allergens: <AllergensSection key={revision} {...shared} />,
      modifiers: <ModifiersSection {...shared} />,
      combos: <CombosSection {...shared} catalogProducts={props.catalogProducts} />,
    };
  }

  return (
    <AdaptiveSheet
      title="Configuración del producto"
      subtitle={product.name}
      scroll
      maxWidth={560}
      minHeight="88%"
      onClose={props.onClose}
    >
      <Stack gap={10} className={styles.pinned}>
        <ChoiceChips
          accessibilityLabel="Sección"
          options={SECTIONS}
          value={section}
          onChange={props.showSection}
        />
        <Notice tone="danger">{configuration.error}</Notice>
        <Notice>{configuration.notice}</Notice>
      </Stack>
      {(loading || !detail) && <Muted size={14}>Cargando configuración...</Muted>}
      {/* Sections out of sight stay mounted, so that what was typed in them is still there on return. */}
      {detail &&
        Object.entries(sectionsOf(detail)).map(([id, content]) => (
          <div key={id} hidden={loading || id !== section}>
            {content}
          </div>
        ))}
    </AdaptiveSheet>
  );
}
