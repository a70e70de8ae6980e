/*
 * Shows the tour slides in a sideways scrolling pager inside a modal, with one dot for each slide.
 * The scroll position is the source of truth: a dot only scrolls the pager, and `page` follows
 * when the scrolling ends. Slides and dots come from the same `TOUR_SLIDES` list in the same
 * order, so a dot's index is also its slide's page number.
 */
import { useRef, useState } from "react";
import { Button } from "#src/ui/controls/Button.tsx";
import { IconButton } from "#src/ui/controls/IconButton.tsx";
import { Pressable } from "#src/ui/controls/Pressable.tsx";
import { Display, Text } from "#src/ui/display/Text.tsx";
import { Row } from "#src/ui/layout/Stack.tsx";
import { router } from "#src/ui/navigation/router.ts";
import { Modal } from "#src/ui/overlays/Modal.tsx";
import styles from "./ProductTour.module.css";
import { TOUR_SLIDES } from "./tourSlides.tsx";

export function ProductTour({ onClose }: { onClose(): void }) {
  // Lets the dots reach the scrolling element, which sits in another branch of the markup.
  const pager = useRef<HTMLElement>(null);
  const [page, setPage] = useState(0);

  // Divides the scrolled distance by the width of one page: 780 at a width of 390 is page 2.
  // Rounding absorbs a position slightly off a page's edge, and a width of 0 gives page 0 instead
  // of a division by zero. This holds only while each slide is as wide as the pager.
  function notePage({ scrollLeft, clientWidth }: HTMLElement): void {
    setPage(clientWidth > 0 ? Math.round(scrollLeft / clientWidth) : 0);
  }

  // A mouse cannot swipe, so the dots turn the pages too.
  function showPage(index: number): void {
    // The reverse of `notePage`: index 2 at a width of 390 scrolls to 780. `page` is not set here,
    // so the marked dot changes once the movement has ended.
    pager.current?.scrollTo({ left: index * pager.current.clientWidth, behavior: "smooth" });
  }

  // Closes the tour before changing the route, so the owner's open state is already reset when
  // onboarding is pushed.
  function openRestaurant(): void {
    onClose();
    router.push("/onboarding");
  }

  return (
    <Modal accessibilityLabel="¿Cómo funciona Tolmar?" onClose={onClose}>
      <div className={styles.tour}>
        <Row justify="end" padding="16px 20px 0">
          <IconButton icon="close" accessibilityLabel="Cerrar" onPress={onClose} />
        </Row>
        <section
          ref={pager}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys turn the pages once it has the focus
          tabIndex={0}
          className={styles.pager}
          onScrollEnd={(event) => notePage(event.currentTarget)}
        >
          {TOUR_SLIDES.map(({ key, title, text, Illustration }) => (
            <article key={key} className={styles.slide}>
              <div className={styles.frame} aria-hidden>
                <Illustration />
              </div>
              <Display as="h2" size={24} align="center">
                {title}
              </Display>
              <Text size={14} color="ink3" align="center">
                {text}
              </Text>
            </article>
          ))}
        </section>
        <Row justify="center" gap={0}>
          {TOUR_SLIDES.map(({ key, title }, index) => (
            <Pressable
              key={key}
              className={styles.dot}
              accessibilityLabel={title}
              aria-current={index === page}
              onPress={() => showPage(index)}
            />
          ))}
        </Row>
        <div className={styles.action}>
          <Button full size="lg" label="Abrir mi restaurante" onPress={openRestaurant} />
        </div>
      </div>
    </Modal>
  );
}
