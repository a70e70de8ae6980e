/*
 * Offers a new device its first steps: open a restaurant, link the device to an existing one, or
 * look at the tour. `WelcomeScreen` owns whether the tour is open and picks a tablet or phone
 * layout, which both receive only `onTour`. The layouts arrange the same title, features and
 * choices differently, so a change to one of those shared parts shows on both.
 */
import { useState } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { Icon } from "#src/ui/display/Icon.tsx";
import { LogoMark } from "#src/ui/display/LogoMark.tsx";
import { Display, SectionLabel, Text } from "#src/ui/display/Text.tsx";
import { Screen } from "#src/ui/layout/Screen.tsx";
import { Row, Stack } from "#src/ui/layout/Stack.tsx";
import { useIsTablet } from "#src/ui/layout/viewport.ts";
import { router } from "#src/ui/navigation/router.ts";
import { BrandPanes } from "../parts/BrandPanes.tsx";
import { ProductTour } from "./ProductTour.tsx";
import styles from "./WelcomeScreen.module.css";

/**
 * Each text also serves as its React key, so no two may be the same.
 */
const FEATURES = [
  "Opera en tiempo real, aun sin internet.",
  "Tu corte y tus cobros cuadran solos.",
  "Entiende qué te deja el negocio.",
];

/** The two ways into a restaurant for a device that holds none. */
export function WelcomeScreen() {
  // Kept above the layouts, so an open tour stays open when the window changes between tablet and
  // phone size.
  const [touring, setTouring] = useState(false);
  // Both layouts must accept the same props, since either may be rendered here.
  const Layout = useIsTablet() ? TabletWelcome : PhoneWelcome;
  return (
    <>
      <Layout onTour={() => setTouring(true)} />
      {touring && <ProductTour onClose={() => setTouring(false)} />}
    </>
  );
}

type WelcomeProps = { onTour(): void };

/**
 * Splits the content in two: title and features go into the brand pane through a prop, while the
 * prompt and the choices are the children of `BrandPanes`.
 */
function TabletWelcome({ onTour }: WelcomeProps) {
  const brand = (
    <>
      <Display as="h1" size={40} color="white" style={{ maxWidth: 440 }}>
        <Title />
      </Display>
      <Features tileClassName={styles.translucentTile} size={18} />
    </>
  );
  return (
    <BrandPanes brand={brand}>
      <Stack gap={0} style={{ marginBottom: 8 }}>
        <SectionLabel color="brandTx">Empieza aquí</SectionLabel>
        <Text size={20} weight={500}>
          Crea un restaurante nuevo o vincula este equipo a uno que ya usa Tolmar.
        </Text>
      </Stack>
      <StartChoices onTour={onTour} />
    </BrandPanes>
  );
}

/**
 * Stacks everything in one column. The upper stack grows to take the free height, which keeps the
 * choices at the bottom, and the prompt shown on tablets is left out.
 */
function PhoneWelcome({ onTour }: WelcomeProps) {
  return (
    <Screen>
      <Stack grow align="center" justify="center" gap={22}>
        <LogoMark size={104} marginBottom={0} />
        <Display as="h1" size={30} align="center">
          <Title />
        </Display>
        <Features tileClassName={styles.accentTile} size={14} />
      </Stack>
      <StartChoices onTour={onTour} />
    </Screen>
  );
}

/**
 * Gives only the words and their line break; each layout wraps them in its own `h1` with its own
 * size and colour.
 */
function Title() {
  return (
    <>
      Tu restaurante, <br />
      en el camino correcto
    </>
  );
}

/**
 * `size` sets the text alone, 18 on tablets and 14 on phones, while the icon stays at 18. The icon
 * is white, so the class passed in has to provide a background it stands out against.
 */
function Features({ tileClassName, size }: { tileClassName?: string; size: number }) {
  return (
    <Stack gap={14}>
      {FEATURES.map((feature) => (
        <Row key={feature} gap={12}>
          <span className={tileClassName}>
            <Icon name="circleCheck" size={18} stroke={2.2} color="white" />
          </span>
          <Text size={size} weight={600}>
            {feature}
          </Text>
        </Row>
      ))}
    </Stack>
  );
}

/**
 * The first two buttons push a route, and the first leads to the same one as the button inside the
 * tour. The link changes no route: it calls `onTour`, which opens the modal over this screen.
 */
function StartChoices({ onTour }: WelcomeProps) {
  return (
    <Stack>
      <Button full size="lg" label="Abrir mi restaurante" onPress={() => router.push("/onboarding")} />
      <Button
        full
        size="lg"
        variant="secondary"
        label="Vincular este equipo"
        onPress={() => router.push("/device-claim")}
      />
      <Button
        variant="link"
        label="¿Cómo funciona Tolmar?"
        style={{ alignSelf: "center" }}
        onPress={onTour}
      />
    </Stack>
  );
}
